import { expect, test } from 'vitest';
import type { ContactId, E164, UserId } from '../shared/Ids';
import * as RecentDialSyntax from './RecentDialSyntax';

const [contactId, userId, contactNumber] = ['anna' as ContactId, 'eva' as UserId, '+420601999888' as E164];
const contact = { __tpe: 'ContactEndPoint', contactId };

test.each([
  [
    { contactId, userId, contactNumber },
    { ...contact, numberOrUser: { R: userId } },
  ],
  [
    { contactId, contactNumber },
    { ...contact, numberOrUser: { L: contactNumber } },
  ],
  [{ contactId }, contact],
  [
    { userId, contactNumber },
    { __tpe: 'UserEndPoint', userId },
  ],
  [{ contactNumber }, undefined],
])('returns the party of the recent call %j', (dial, party) => {
  expect(RecentDialSyntax.toCallEndPoint(dial)).toEqual(party);
});
