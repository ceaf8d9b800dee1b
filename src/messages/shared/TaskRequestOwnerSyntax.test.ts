import { expect, test } from 'vitest';
import type { AddressBookId, ContactId, UserId } from './Ids';
import type { TaskRequestOwner } from './TaskRequestOwner';
import * as TaskRequestOwnerSyntax from './TaskRequestOwnerSyntax';

const userId = 'eve' as UserId;
const [abId, contactId] = ['book' as AddressBookId, 'anna' as ContactId];

const cases: readonly [
  string,
  TaskRequestOwner,
  UserId | undefined,
  readonly [AddressBookId, ContactId] | undefined,
][] = [
  ['a user', { __tpe: 'UserRequestOwner', userId }, userId, undefined],
  [
    'a user on behalf of a contact',
    { __tpe: 'UserRequestOwner', userId, contact: [abId, contactId] },
    userId,
    [abId, contactId],
  ],
  ['a contact', { __tpe: 'ContactRequestOwner', abId, contactId }, undefined, [abId, contactId]],
  ['an unknown person', { __tpe: 'Anonymous' }, undefined, undefined],
];
test.each(cases)('returns the user and the contact of a task requested by %s', (_, owner, user, contact) => {
  expect(TaskRequestOwnerSyntax.userId(owner)).toBe(user);
  expect(TaskRequestOwnerSyntax.contact(owner)).toEqual(contact);
  expect(TaskRequestOwnerSyntax.contactId(owner)).toBe(contact?.[1]);
});
