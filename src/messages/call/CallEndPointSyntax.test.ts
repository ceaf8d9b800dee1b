import { expect, test } from 'vitest';
import type { AddressBookId, ContactId, CustomerDeviceId, E164, UserId } from '../shared/Ids';
import type { CallEndPoint } from './CallEndPoint';
import * as CallEndPointSyntax from './CallEndPointSyntax';
import type { DialTarget } from './DialRequest';

const abId = 'book' as AddressBookId;
const contactId = 'contact' as ContactId;
const deviceId = 'device' as CustomerDeviceId;
const number = '+420777123456' as E164;
const [me, userId] = ['me', 'colleague'] as UserId[] as [UserId, UserId];

const parties: [party: string, CallEndPoint, calledAs: DialTarget | undefined][] = [
  ['a contact', { __tpe: 'ContactEndPoint', contactId }, { __tpe: 'ContactTarget', abId, contactId }],
  [
    "a contact's number",
    { __tpe: 'ContactEndPoint', contactId, numberOrUser: { L: number } },
    { __tpe: 'ContactTarget', abId, contactId, specificTarget: { __tpe: 'E164NumberTarget', number } },
  ],
  [
    'a user linked to a contact',
    { __tpe: 'ContactEndPoint', contactId, numberOrUser: { R: userId } },
    { __tpe: 'ContactTarget', abId, contactId, specificTarget: { __tpe: 'UserTarget', userId } },
  ],
  [
    'the signed-in user, linked to a contact',
    { __tpe: 'ContactEndPoint', contactId, numberOrUser: { R: me } },
    undefined,
  ],
  ['a user', { __tpe: 'UserEndPoint', userId }, { __tpe: 'UserTarget', userId }],
  ['the signed-in user', { __tpe: 'UserEndPoint', userId: me }, undefined],
  ['a desk phone', { __tpe: 'DeviceEndPoint', deviceId }, { __tpe: 'DeviceTarget', deviceId }],
  ['an anonymous party', { __tpe: 'AnonymousEndPoint' }, undefined],
];

test.each(parties)('returns the target for calling %s', (_, party, target) => {
  expect(CallEndPointSyntax.toDialTarget(party, abId, me)).toStrictEqual(target);
});
