import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import { ContactUserListItem, withSelection } from './ContactUserListItem';

const row = (party: ContactUserListItem['party']) => ({ party, selected: false, hasAvatar: false });
const named = (lastName: string, ...phones: readonly string[]) => ({
  ...ContactSyntax.blankContact(lastName as ContactId),
  tpe: { __tpe: 'Person', lastName } as const,
  phoneNumbers: phones.map((phone) => ({ tpe: { __tpe: 'Mobile' } as const, phone })),
});
const user = 'user' as UserId;
const email = { tpe: { __tpe: 'Work' }, email: 'eva@example.com', quelvan: user } as const;
const rows = [
  row(named('Adam', '+420601000001')),
  row(named('Beata', '+420601000002', '+420601000003')),
  row({ ...named('Eva'), emails: [email] }),
  row({ id: user, firstName: 'Petr', lastName: 'Dvořák' } as UserInfo),
];

test('sends the endpoint of the chosen row, without a number if there is none, and selects the row', async () => {
  const chosen: CallEndPoint[] = [];
  mount(
    <div style={{ flex: 1 }}>
      {rows.map((item) => (
        <ContactUserListItem
          key={item.party.id}
          {...item}
          signal={(choice) => Effect.sync(() => chosen.push(choice))}
        />
      ))}
    </div>,
  );
  for (const name of ['Adam', 'Beata', 'Eva', /Petr/]) {
    await page.getByRole('radio', { name }).click();
    if (name === 'Beata') await page.getByRole('button', { name: /000003/ }).click();
  }
  expect(chosen).toEqual([
    { __tpe: 'ContactEndPoint', contactId: 'Adam', numberOrUser: { L: '+420601000001' } },
    { __tpe: 'ContactEndPoint', contactId: 'Beata', numberOrUser: { L: '+420601000003' } },
    { __tpe: 'ContactEndPoint', contactId: 'Eva', numberOrUser: { R: user } },
    { __tpe: 'UserEndPoint', userId: user },
  ]);
  for (const [index, choice] of chosen.entries()) {
    const marked = rows.map((item) => withSelection(item, choice).selected);
    expect(marked).toEqual(rows.map((_, at) => at === index));
  }
});
