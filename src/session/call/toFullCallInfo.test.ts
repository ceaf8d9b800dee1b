import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { ActiveCallState } from '../../messages/call/ActiveCallState';
import type { CustomerConfigId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import { initialMainScreenState } from '../MainScreenState';
import { type CallPush, toFullCallInfo } from './toFullCallInfo';

const id = (n: number) => `0000000${n}-0000-1000-8000-000000000000`;
const [company, session, anna, eva, petr] = [1, 2, 3, 4, 5].map(id) as [string, string, string, string, string];
const user = (firstName: string) => ({ firstName, lastName: 'Malá' }) as UserInfo;
const began = initialMainScreenState(company as CustomerConfigId, 0);
const users = new Map([
  [eva as UserId, user('Eva')],
  [petr as UserId, user('Petra')],
]);
const state = { ...began, userAuxTeam: { ...began.userAuxTeam, users } };

const colleague = (userId: string) => ({ __tpe: 'UserEndPoint', userId });
const news = {
  ...{ __tpe: 'ActiveCallInfo', sessionId: session, localPartyLeg: 'i', localParty: colleague(petr) },
  ...{ outgoing: false, ringing: 4, released: false, skills: [], remoteTransfer: false },
};
const common = { sessionId: session, outgoing: false, ringing: 4, released: false, skills: new Set(), hashTags: [] };

test.each([
  [
    'a colleague, transferred by another colleague',
    { otherParty: colleague(eva), transferredFrom: colleague(petr), connected: 2 },
    { otherPartyUserId: eva, otherPartyName: 'Eva Malá', transferredFrom: 'Petra Malá', connected: 2 },
  ],
  [
    "a contact's number",
    { otherParty: { __tpe: 'ContactEndPoint', contactId: anna, numberOrUser: { L: '+420601999888' } } },
    { otherPartyContactId: [company, anna], otherPartyNumber: '+420601999888' },
  ],
  [
    'a colleague, transferred to a contact',
    { otherParty: colleague(eva), transferredTo: { __tpe: 'ContactEndPoint', contactId: anna } },
    { otherPartyUserId: eva, otherPartyName: 'Eva Malá', transferredTo: '' },
  ],
  [
    'a colleague who has transferred the call',
    { otherParty: colleague(eva), transferredTo: colleague(petr), remoteTransfer: true },
    { otherPartyUserId: eva, otherPartyName: 'Eva Malá' },
  ],
  ['an unknown party', { otherParty: { __tpe: 'AnonymousEndPoint' } }, {}],
])('converts a push message about a call with %s', (_, told, expected) => {
  const call = read(ActiveCallState, { ...news, ...told }) as CallPush;
  expect(toFullCallInfo(state, call)).toStrictEqual({ ...common, ...expected });
});
