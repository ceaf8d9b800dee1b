import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import { Dialog } from './Dialog';

vi.mock('../../../platform/Platform', () => ({ isAndroid: false, isBrowser: false }));

test('has a button for VoiceOver that closes the dialog, below the content, so that VoiceOver begins there', async () => {
  mount(
    <Dialog aria-label="Question" onRequestClose={() => Effect.void}>
      <Text>Discard your changes?</Text>
    </Dialog>,
  );
  const text = page.getByText('Discard your changes?');
  await expect.element(text).toBeVisible();
  const close = page.getByRole('button', { name: 'Close' }).element();
  expect(close.getBoundingClientRect().top).toBeGreaterThan(text.element().getBoundingClientRect().bottom);
});
