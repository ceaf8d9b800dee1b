import { expect, test } from 'vitest';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { CallSessionId, ContactId, UserId } from '../../messages/shared/Ids';
import { type CallingState, initialCallingState, placeholderLeg } from './CallingState';
import * as Syntax from './CallingStateSyntax';

const eva: CallEndPoint = { __tpe: 'UserEndPoint', userId: 'eva' as UserId };
const anna: CallEndPoint = { __tpe: 'ContactEndPoint', contactId: 'anna' as ContactId };
const leg = (session: string): CallLegId => ({ sessionId: session as CallSessionId, tag: 'i' });
const withEva = { sessionId: placeholderLeg.sessionId, outgoing: true, otherPartyUserId: 'eva' } as FullCallInfo;
const withAnna = {
  sessionId: placeholderLeg.sessionId,
  outgoing: true,
  otherPartyContactId: ['ab', 'anna'],
} as unknown as FullCallInfo;
const shown = ({ calls }: CallingState) =>
  calls.map(({ info, leg: { sessionId }, since }) => [info.otherPartyUserId ?? 'anna', sessionId, since]);

const dialling = [withEva, withAnna].reduce(
  (state, info, since) => Syntax.addPlaceholder(state, { info, since }),
  initialCallingState,
);

test('assigns the session id to the right call when two parties are dialled at once', () => {
  const named = Syntax.assignCallSession(dialling, eva, leg('s1'));
  expect(shown(named)).toEqual([
    ['anna', placeholderLeg.sessionId, 1],
    ['eva', 's1', 0],
  ]);
  expect(named.calls[1]?.info.sessionId).toBe('s1');
  expect(shown(Syntax.removePlaceholder(named, anna))).toEqual([['eva', 's1', 0]]);
  expect(Syntax.findCallWith(named, eva)?.leg).toEqual(leg('s1'));
  expect(Syntax.findCallWith(Syntax.withoutCall(named, leg('s1')), eva)).toBeUndefined();
});

test('lists each call once, even if the phone reports it before the service responds', () => {
  const told = Syntax.storeCall(dialling, { info: { ...withEva, ringing: 1 }, since: 5, leg: leg('s1') });
  const named = Syntax.assignCallSession(told, eva, leg('s1'));
  expect(shown(named)).toEqual([
    ['eva', 's1', 5],
    ['anna', placeholderLeg.sessionId, 1],
  ]);
  const changed = Syntax.storeCall(Syntax.assignCallSession(named, anna, leg('s2')), {
    info: withAnna,
    since: 9,
    leg: leg('s2'),
  });
  expect(shown(changed)).toEqual([
    ['anna', 's2', 9],
    ['eva', 's1', 5],
  ]);
});

test('counts a call as begun once the phone reports it', () => {
  const told = Syntax.storeCall(dialling, { info: withEva, since: 5, leg: leg('s1') });
  const before = [initialCallingState, dialling, told];
  expect(before.map((state) => Syntax.hasNewCall(told, state))).toEqual([true, true, false]);
  expect(Syntax.hasNewCall(dialling, initialCallingState)).toBe(false);
});

test('does not restore a call that ended before the service responded', () => {
  const told = Syntax.storeCall(dialling, { info: withEva, since: 5, leg: leg('s1') });
  const ended = Syntax.withoutCall(told, leg('s1'));
  expect(Syntax.assignCallSession(ended, eva, leg('s1'))).toBe(ended);
  // A call from Eva does not replace the placeholder of the call to Eva.
  const calledByEva = { info: { ...withEva, outgoing: false }, since: 5, leg: leg('s2') };
  expect(Syntax.storeCall(dialling, calledByEva).calls).toHaveLength(3);
});

test('prefers the name reported by the phone over a name that was looked up or dialled', () => {
  const call = { info: withAnna, since: 0, leg: leg('s1') };
  const names = (state: CallingState) => state.calls.map(({ info }) => info.otherPartyName);
  const found = Syntax.setContactName(Syntax.storeCall(initialCallingState, call), 'anna' as ContactId, 'Anna');
  const again = Syntax.storeCall(found, { ...call, info: { ...withAnna, otherPartyName: '' } });
  expect(names(again)).toEqual(['Anna']);
  const dialled = { info: { ...withAnna, otherPartyName: 'Anna' }, since: 0 };
  expect(names(Syntax.storeCall(Syntax.addPlaceholder(initialCallingState, dialled), call))).toEqual(['Anna']);
  const told = Syntax.storeCall(again, { ...call, info: { ...withAnna, otherPartyName: 'Anna Nová' } });
  expect(names(Syntax.setContactName(told, 'anna' as ContactId, 'Anna'))).toEqual(['Anna Nová']);
  expect(names(Syntax.storeCall(told, { ...call, info: withEva }))).toEqual([undefined]);
});

test.each([
  [{ ringing: 3 }, 97_000],
  [{ ringing: 3, connected: 60 }, 40_000],
  [{ ringing: 3, connected: 60, held: 5 }, 95_000],
])('returns the start time of the current phase of a call with %j', (info, began) => {
  expect(Syntax.phaseStartOf({ info: info as FullCallInfo, since: 100_000 })).toBe(began);
});
