import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { CommunicationEndPoint } from './CommunicationEndPoint';
import * as CommunicationEndPointSyntax from './CommunicationEndPointSyntax';

const [contactId, abId] = [1, 2].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const own = { __tpe: 'EmailGatewaySource', gwId: abId, account: 'help@example.com' };

test.each([
  [
    'contact',
    { __tpe: 'ContactEndPoint', contactId, abId, source: { __tpe: 'EmailSource', email: 'ann@example.com' } },
    'ann@example.com',
    [contactId, abId],
  ],
  ['user', { __tpe: 'UserEndPoint', userId: contactId, source: own }, 'help@example.com', undefined],
  ['mailbox', { __tpe: 'GatewayEndPoint', source: own }, 'help@example.com', undefined],
])('returns the e-mail address and the contact of a %s', (_, json, address, contact) => {
  const endPoint = read(CommunicationEndPoint, json);
  expect(CommunicationEndPointSyntax.emailAddress(endPoint)).toBe(address);
  expect(CommunicationEndPointSyntax.contactAndBook(endPoint)).toEqual(contact);
  expect(CommunicationEndPointSyntax.contactId(endPoint)).toBe(contact?.[0]);
});
