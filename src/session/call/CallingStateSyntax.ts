import { change } from '../../core/change';
import { compareIds } from '../../core/Id';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { CallSessionId, ContactId } from '../../messages/shared/Ids';
import { type ActiveCall, type CallingState, placeholderLeg } from './CallingState';

const isCallWith =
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

export const findCallWith = ({ calls }: CallingState, party: CallEndPoint): ActiveCall | undefined =>
  calls.find(isCallWith(party));

export const isDialling = ({ leg }: ActiveCall): boolean => isDeepEqual(leg, placeholderLeg);

export const findCall = ({ calls }: CallingState, leg: CallLegId): ActiveCall | undefined =>
  calls.find((call) => isDeepEqual(call.leg, leg));

/** The calls to show, newest first. Updates do not change the order, so that the user does not tap the wrong call. */
export const shownCalls = ({ calls }: CallingState): readonly ActiveCall[] =>
  calls.filter((call) => !isDialling(call)).sort((a, b) => compareIds(b.leg.sessionId, a.leg.sessionId));

/** Whether `now` has a call that `before` did not have. A call that is still being dialled does not count. */
export const hasNewCall = (now: CallingState, before: CallingState): boolean =>
  shownCalls(now).some(({ leg }) => !findCall(before, leg));

/** When the current phase of a call (ringing, connected or on hold) began, in Unix milliseconds. */
export const phaseStartOf = ({ info: { held, connected, ringing }, since }: Omit<ActiveCall, 'leg'>): number =>
  since - (held ?? connected ?? ringing) * 1000;

const filterCalls = (state: CallingState, wanted: (call: ActiveCall) => boolean): CallingState =>
  state.calls.every(wanted) ? state : change(state, { calls: state.calls.filter(wanted) });

export const withoutCall = (state: CallingState, leg: CallLegId): CallingState =>
  filterCalls(state, (call) => !isDeepEqual(call.leg, leg));

/** Sets the name of the other party, unless the call already has a name. */
const addPartyName = (call: ActiveCall, otherPartyName: string): ActiveCall =>
  call.info.otherPartyName ? call : { ...call, info: { ...call.info, otherPartyName } };

const isPlaceholderFor = (party: CallEndPoint) => (call: ActiveCall) => isDialling(call) && isCallWith(party)(call);

export const removePlaceholder = (state: CallingState, party: CallEndPoint): CallingState =>
  filterCalls(state, (call) => !isPlaceholderFor(party)(call));

const findOtherParty = ({ otherPartyContactId, otherPartyUserId }: FullCallInfo): CallEndPoint | undefined => {
  if (otherPartyContactId) return { __tpe: 'ContactEndPoint', contactId: otherPartyContactId[1] };
  return otherPartyUserId && { __tpe: 'UserEndPoint', userId: otherPartyUserId };
};

/**
 * Adds or updates a call. If the user has dialled the call, removes its placeholder. If the phone does not report the
 * other party's name, keeps the name that the app already knows.
 */
export const storeCall = (state: CallingState, call: ActiveCall): CallingState => {
  const { info, leg } = call;
  const party = findOtherParty(info);
  const known = (findCall(state, leg) ?? (party && findCallWith(state, party)))?.info;
  const isSameParty = isDeepEqual(known?.otherPartyContactId, info.otherPartyContactId);
  const stored = isSameParty && known?.otherPartyName ? addPartyName(call, known.otherPartyName) : call;
  const others = withoutCall(party && info.outgoing ? removePlaceholder(state, party) : state, leg);
  return change(state, { calls: [stored, ...others.calls] });
};

/** Sets a contact's name in all calls with that contact that have no name yet. */
export const setContactName = (state: CallingState, contactId: ContactId, otherPartyName: string): CallingState =>
  change(state, {
    calls: state.calls.map((call) =>
      call.info.otherPartyContactId?.[1] === contactId ? addPartyName(call, otherPartyName) : call,
    ),
  });

export const hasEnded = ({ calls }: CallingState, sessionId: CallSessionId): boolean =>
  calls.every(({ info }) => info.sessionId !== sessionId);

/** Adds a placeholder for a call that is being dialled. Several parties can be dialled at once. */
export const addPlaceholder = (state: CallingState, call: Omit<ActiveCall, 'leg'>): CallingState =>
  change(state, { calls: [{ ...call, leg: placeholderLeg }, ...state.calls] });

/**
 * Turns the placeholder of a dialled call into the real call, once the service has assigned its id. If the phone has
 * already reported that call, only removes the placeholder.
 */
export const assignCallSession = (state: CallingState, party: CallEndPoint, leg: CallLegId): CallingState =>
  findCall(state, leg) || !state.calls.some(isPlaceholderFor(party))
    ? removePlaceholder(state, party)
    : change(state, {
        calls: state.calls.map((call) =>
          isPlaceholderFor(party)(call) ? { ...call, info: { ...call.info, sessionId: leg.sessionId }, leg } : call,
        ),
      });
