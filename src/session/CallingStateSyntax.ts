import { change } from '../core/change';
import { Equal } from '../effect';
import type { CallEndPoint } from '../messages/call/CallEndPoint';
import type { CallLegId } from '../messages/call/CallLegId';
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

export const hasCallWith = ({ calls }: CallingState, party: CallEndPoint): boolean => calls.some(isWith(party));

const only = (state: CallingState, wanted: (call: ActiveCall) => boolean): CallingState =>
  state.calls.every(wanted) ? state : change(state, { calls: state.calls.filter(wanted) });

export const withoutCall = (state: CallingState, leg: CallLegId): CallingState =>
  only(state, (call) => !Equal.equals(call.leg, leg));

/** A call has one entry, however often it changes. */
export const storeCall = (state: CallingState, call: ActiveCall): CallingState =>
  change(state, { calls: [call, ...withoutCall(state, call.leg).calls] });

const isDialled = (party: CallEndPoint) => (call: ActiveCall) =>
  Equal.equals(call.leg, placeholderLeg) && isWith(party)(call);

/** Several parties can be dialled at once, so their placeholders stand beside each other. */
export const addDialled = (state: CallingState, call: Omit<ActiveCall, 'leg'>): CallingState =>
  change(state, { calls: [{ ...call, leg: placeholderLeg }, ...state.calls] });

export const withoutDialled = (state: CallingState, party: CallEndPoint): CallingState =>
  only(state, (call) => !isDialled(party)(call));

/** The service has named the call to this party. The phone may have told of that call before. */
export const assignCallSession = (state: CallingState, party: CallEndPoint, leg: CallLegId): CallingState =>
  state.calls.some((call) => Equal.equals(call.leg, leg))
    ? withoutDialled(state, party)
    : change(state, {
        calls: state.calls.map((call) =>
          isDialled(party)(call) ? { ...call, info: { ...call.info, sessionId: leg.sessionId }, leg } : call,
        ),
      });
