import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { Effect } from '../../effect';
import { addressBookFilterScreen } from './AddressBookFilterScreen';

test('keeps the "Filter" button reachable in landscape, and applies the filter', async () => {
  await page.viewport(568, 256);
  const done: unknown[] = [];
  const note = (name: string) => (value?: unknown) => Effect.sync(() => void done.push([name, value]));
  const list = {
    setPeopleFilter: note('persons'),
    setGroupsFilter: note('groups'),
    setPlatformUsersOnly: note('usesApp'),
    setIncludeDeactivated: note('includeDeactivated'),
    loadMore: Effect.void,
  };
  const { screen: Filter } = addressBookFilterScreen;
  const route = { __tpe: 'AddressBookFilter', contactType: [], hasQuelvan: false, includeDeactivated: false } as const;
  mountInSession(<Filter route={route} />, {
    runtime: { addressBook: { contactList: () => Effect.succeed(list) }, navigator: { closeIfVisible: note('left') } },
  });
  await page.getByRole('checkbox', { name: 'Groups' }).click();
  const button = page.getByRole('button', { name: 'Filter' });
  button.element().scrollIntoView();
  await expect.element(button).toBeInViewport({ ratio: 1 });
  await button.click();
  await expect
    .poll(() => done)
    .toEqual([
      ['persons', false],
      ['groups', true],
      ['usesApp', false],
      ['includeDeactivated', false],
      ['left', route],
    ]);
});
