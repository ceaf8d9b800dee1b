import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { ScreenBoundary } from './ScreenBoundary';

let broken = true;
const Fragile = () => {
  if (broken) throw new Error('no such field');
  return <Text>Drawn</Text>;
};

test('shows an error and a retry button for a screen that fails to render, and leaves the others alone', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  mount(
    <>
      <Text>Beside</Text>
      <ScreenBoundary name="TaskDetail">
        <Fragile />
      </ScreenBoundary>
    </>,
  );
  await expect.element(page.getByText('This cannot be shown.')).toBeVisible();
  await expect.element(page.getByText('Beside')).toBeVisible();
  expect(errors).toHaveBeenCalledWith('Failed to render a screen', 'TaskDetail', expect.any(Error));
  broken = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('Drawn')).toBeVisible();
});
