import { change } from '../../core/change';
import { compareIds } from '../../core/Id';
import { same } from '../../core/same';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { CallSessionId, ContactId } from '../../messages/shared/Ids';
import { type ActiveCall, type CallingState, placeholderLeg } from './CallingState';

const isWith =
  (party: CallEndPoint) =>
  ({ info }: ActiveCall): boolean => {
    switch (party.__tpe) {
      case 'ContactEndPoint':
        return info.otherPartyContactId?.[1] === party.contactId;
      case 'UserEndPoint':
        return info.otherPartyUserId === party.userId;
      default:
        return false;
    }
  };

export const callWith = ({ calls }: CallingState, party: CallEndPoint): ActiveCall | undefined =>
  calls.find(isWith(party));

export const isDialling = ({ leg }: ActiveCall): boolean => same(leg, placeholderLeg);

export const callOf = ({ calls }: CallingState, leg: CallLegId): ActiveCall | undefined =>
  calls.find((call) => same(call.leg, leg));

/** What is shown of calls: the latest first. Each keeps its place, lest another one comes under the finger. */
export const shownCalls = ({ calls }: CallingState): readonly ActiveCall[] =>
  calls.filter((call) => !isDialling(call)).sort((a, b) => compareIds(b.leg.sessionId, a.leg.sessionId));

/** Whether a call goes on of which nothing was known before. */
export const hasBegun = (now: CallingState, before: CallingState): boolean =>
  shownCalls(now).some(({ leg }) => !callOf(before, leg));

/** When the call began to ring, was answered or was put on hold, whichever came last. */
export const phaseBegan = ({ info: { held, connected, ringing }, since }: Omit<ActiveCall, 'leg'>): number =>
  since - (held ?? connected ?? ringing) * 1000;

const only = (state: CallingState, wanted: (call: ActiveCall) => boolean): CallingState =>
  state.calls.every(wanted) ? state : change(state, { calls: state.calls.filter(wanted) });

export const withoutCall = (state: CallingState, leg: CallLegId): CallingState =>
  only(state, (call) => !same(call.leg, leg));

/** What the phone says counts. */
const named = (call: ActiveCall, otherPartyName: string): ActiveCall =>
  call.info.otherPartyName ? call : { ...call, info: { ...call.info, otherPartyName } };

const isDialled = (party: CallEndPoint) => (call: ActiveCall) => isDialling(call) && isWith(party)(call);

export const withoutDialled = (state: CallingState, party: CallEndPoint): CallingState =>
  only(state, (call) => !isDialled(party)(call));

const partyOf = ({ otherPartyContactId, otherPartyUserId }: FullCallInfo): CallEndPoint | undefined => {
  if (otherPartyContactId) return { __tpe: 'ContactEndPoint', contactId: otherPartyContactId[1] };
  return otherPartyUserId && { __tpe: 'UserEndPoint', userId: otherPartyUserId };
};

/**
 * A call has one entry, however often it changes. It takes the place of its placeholder, but the name that its party was
 * dialled by, or was found, stays.
 */
export const storeCall = (state: CallingState, call: ActiveCall): CallingState => {
  const { info, leg } = call;
  const party = partyOf(info);
  const known = (callOf(state, leg) ?? (party && callWith(state, party)))?.info;
  const isSameParty = same(known?.otherPartyContactId, info.otherPartyContactId);
  const stored = isSameParty && known?.otherPartyName ? named(call, known.otherPartyName) : call;
  const others = withoutCall(party && info.outgoing ? withoutDialled(state, party) : state, leg);
  return change(state, { calls: [stored, ...others.calls] });
};

/** For calls of which the phone knows no name. */
export const nameContact = (state: CallingState, contactId: ContactId, otherPartyName: string): CallingState =>
  change(state, {
    calls: state.calls.map((call) =>
      call.info.otherPartyContactId?.[1] === contactId ? named(call, otherPartyName) : call,
    ),
  });

export const hasEnded = ({ calls }: CallingState, sessionId: CallSessionId): boolean =>
  calls.every(({ info }) => info.sessionId !== sessionId);

/** Several parties can be dialled at once, so their placeholders stand beside each other. */
export const addDialled = (state: CallingState, call: Omit<ActiveCall, 'leg'>): CallingState =>
  change(state, { calls: [{ ...call, leg: placeholderLeg }, ...state.calls] });

/** The service has named the call to this party. The phone may have told of that call before, and even of its end. */
export const assignCallSession = (state: CallingState, party: CallEndPoint, leg: CallLegId): CallingState =>
  callOf(state, leg) || !state.calls.some(isDialled(party))
    ? withoutDialled(state, party)
    : change(state, {
        calls: state.calls.map((call) =>
          isDialled(party)(call) ? { ...call, info: { ...call.info, sessionId: leg.sessionId }, leg } : call,
        ),
      });
