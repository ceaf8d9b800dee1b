import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { AddressBookFilterScreen } from './AddressBookFilterScreen';

test('a filter is confirmed also with a phone on its side, where not all of it is in sight', async () => {
  await page.viewport(568, 256);
  const confirmed = vi.fn(() => Effect.void);
  const nothing = { persons: false, groups: false, usesApp: false, includeDeactivated: false };
  mount(<AddressBookFilterScreen {...nothing} signal={confirmed} />);
  await page.getByRole('checkbox', { name: 'Groups' }).click();
  const button = page.getByRole('button', { name: 'Filter' });
  button.element().scrollIntoView();
  await expect.element(button).toBeInViewport({ ratio: 1 });
  await button.click();
  expect(confirmed).toHaveBeenCalledExactlyOnceWith({ ...nothing, groups: true });
});
