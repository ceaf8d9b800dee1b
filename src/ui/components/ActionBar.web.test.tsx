import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { Icons } from '../style/Icons';
import { ActionBar } from './ActionBar';

test('sends the index of the pressed button among all buttons, and leaves toggling to the parent', async () => {
  const pressed: number[] = [];
  mount(
    <ActionBar
      buttons={[
        { type: 'Empty' },
        { type: 'ToggleOff', icon: Icons.filter, label: 'Filter' },
        { type: 'Disabled', label: 'Call' },
        { type: 'Press', icon: Icons.add, label: 'Add' },
      ]}
      signal={({ index }) => Effect.sync(() => void pressed.push(index))}
    />,
  );
  const filter = page.getByRole('switch', { name: 'Filter' });
  await filter.click();
  await page.getByRole('button', { name: 'Add' }).click();
  await page.getByRole('button', { name: 'Call' }).click({ force: true });
  expect(pressed).toEqual([1, 3]);
  await expect.element(filter).not.toBeChecked();
});
