import { confirmByPush, maxPushDelay } from '../../core/confirmByPush';
import { isDeepEqual } from '../../core/isDeepEqual';
import { JsonFailure } from '../../core/JsonFailure';
import type { RequestFailure } from '../../core/RequestFailure';
import { retryUntilSettled } from '../../core/retryUntilSettled';
import { waitUntil } from '../../core/SourceRef';
import { makeTakeLatest } from '../../core/takeLatest';
import { Clock, Effect, Exit } from '../../effect';
import type { CallEndPoint } from '../../messages/call/CallEndPoint';
import * as CallEndPointSyntax from '../../messages/call/CallEndPointSyntax';
import type { CallLegId } from '../../messages/call/CallLegId';
import { FullCallInfo } from '../../messages/call/FullCallInfo';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { CallSessionId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import * as ActivityManager from '../../platform/ActivityManagerModule';
import type { Route } from '../../services/navigation/Route';
import { StateManager } from '../../services/StateManager';
import type { MainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import { type ActiveCall, placeholderLeg } from './CallingState';
import * as CallingStateSyntax from './CallingStateSyntax';
import { type CallPush, describeDialledCall, toFullCallInfo } from './toFullCallInfo';

const { hasNativeCallScreen, fallbackCallTracker } = ActivityManager;

/**
 * Delay between transferring and releasing a call, so that the customer hears the new party before the old one leaves.
 */
const releaseDelay = '1 second';
/** How long the server may take after a reconnect to push all ongoing calls. */
const activeCallsTimeout = '3 seconds';
/** How long the phone's own call screen or dialler may take to open. */
const callDisplayTime = '2 seconds';

const notBegun: RequestFailure = { reason: 'Unanswered', message: 'The call has not begun yet' };

/** Dials, shows, transfers and ends the user's calls. */
export const makeCalls = ({ runtime, userId, state, run, untilOutcomeKnown, untilDialTimeout }: SessionContext) => {
  const { addressBook, callService, navigator, routing } = runtime;
  const calls = state.part('calling');

  /** The name of a party, or an empty string if the name is unknown. */
  const endPointName = (party: CallEndPoint): Effect.Effect<string, RequestFailure> =>
    Effect.suspend(() => {
      const main = state.now();
      if (party.__tpe === 'UserEndPoint') {
        const user = main.userAuxTeam.users.get(party.userId);
        return Effect.succeed(user ? UserInfoSyntax.fullName(user) : '');
      }
      if (party.__tpe !== 'ContactEndPoint') return Effect.succeed('');
      const search = addressBook.getContacts(main.addressBook.addressBookId, [party.contactId]);
      return Effect.map(search, ([contact]) => (contact ? ContactSyntax.displayName(contact) : ''));
    });

  const show = (leg: CallLegId) => navigator.push({ __tpe: 'Call', leg });
  /** Removes a call that has ended, and closes its screens wherever they are in the navigation stack. */
  const removeCall = (leg: CallLegId) => {
    const isOf = (route: Route) =>
      (route.__tpe === 'Call' && isDeepEqual(route.leg, leg)) ||
      (route.__tpe === 'CallTransfer' && route.sessionId === leg.sessionId);
    return Effect.andThen(
      calls.update((calling) => CallingStateSyntax.withoutCall(calling, leg)),
      navigator.close(isOf),
    );
  };

  /** The calls that the phone has reported as transferred. */
  const transferredCalls = new Set<CallSessionId>();
  const applyReport = (info: FullCallInfo, tag: string) =>
    Effect.gen(function* () {
      if (info.transferredTo !== undefined) transferredCalls.add(info.sessionId);
      const leg: CallLegId = { sessionId: info.sessionId, tag };
      if (info.released) return yield* removeCall(leg);
      const since = yield* Clock.currentTimeMillis;
      const isNew = yield* calls.modify((calling) => [
        CallingStateSyntax.storeCall(calling, { info, since, leg }),
        !CallingStateSyntax.findCall(calling, leg),
      ]);
      if (!isNew) return;
      yield* show(leg);
      if (info.otherPartyName || !info.otherPartyContactId) return;
      const [, contactId] = info.otherPartyContactId;
      const name = Effect.flatMap(endPointName({ __tpe: 'ContactEndPoint', contactId }), (found) =>
        found ? calls.update((calling) => CallingStateSyntax.setContactName(calling, contactId, found)) : Effect.void,
      );
      yield* retryUntilSettled(name, 'Unable to look up the name of the other party');
    });

  /** Whether the user is in a call, according to the server. */
  const isOnPhone = ({ userAuxTeam }: MainScreenState) => userAuxTeam.mobileOffHook.has(userId);
  const untilOffPhone = waitUntil(state.source, (main) => !isOnPhone(main));
  /** The current call attempt for each party that is being dialled: an id, a phone number or another unique text. */
  const attempts = new Map<string, object>();
  /**
   * Sends a dial request. Does nothing while the same party is being dialled, because the user may press again, or press
   * another button, before the call appears. If the response is lost, the request still succeeds if a new call appears in
   * the app, or if a call begins on the user's mobile phone. If `dial` resolves with false, the phone does not show the
   * call yet, so the request counts as unanswered until then.
   */
  const dialReliably = <A, E extends Partial<RequestFailure>>(party: string, dial: Effect.Effect<A, E>) =>
    Effect.suspend(() => {
      if (attempts.has(party)) return Effect.undefined;
      const before = state.now();
      const hasBegun = (now: MainScreenState) =>
        (isOnPhone(now) && !isOnPhone(before)) || CallingStateSyntax.hasNewCall(now.calling, before.calling);
      const untilBegun = Effect.timeoutOrElse(
        waitUntil(state.source, hasBegun),
        // The phone's own call screen may have opened without the app's knowledge.
        { duration: maxPushDelay, orElse: () => (hasNativeCallScreen ? Effect.void : Effect.fail(notBegun)) },
      );
      const request = Effect.tap(dial, (isShown) => (isShown === false ? untilBegun : Effect.void));
      const call = confirmByPush(request, state.source, untilDialTimeout, hasBegun);
      attempts.set(party, call);
      // Does not end a later attempt, which may already have begun.
      const allowRedial = Effect.sync(() => attempts.get(party) === call && attempts.delete(party));
      return Effect.onExit(call, (exit) =>
        Exit.isSuccess(exit)
          ? run(Effect.delay(allowRedial, callDisplayTime), 'Failed to allow a redial')
          : allowRedial,
      );
    });
  /** The calls that ended beside a native call screen. The app then has no list of the ongoing calls. */
  const endedCalls = new Set<CallSessionId>();
  const hasEnded = (sessionId: CallSessionId) =>
    hasNativeCallScreen ? endedCalls.has(sessionId) : CallingStateSyntax.hasEnded(calls.now(), sessionId);
  /** Resolves with true once the call has been transferred, or with false if it ended before that. */
  const requestTransfer = (
    sessionId: CallSessionId,
    request: Effect.Effect<void, RequestFailure>,
    isDone: () => boolean,
  ): Effect.Effect<boolean, RequestFailure> =>
    Effect.catch(Effect.as(confirmByPush(request, state.source, untilOutcomeKnown, isDone), true), (failure) => {
      const result = Effect.suspend(() => (hasEnded(sessionId) ? Effect.succeed(false) : Effect.fail(failure)));
      // If the call has just ended, the server may refuse the request before it pushes the end.
      return failure.reason === 'Overtaken' ? Effect.delay(result, maxPushDelay) : result;
    });

  /** Releases a transferred call after a short delay. */
  const releaseTransferredCall = (sessionId: CallSessionId) => {
    const release = retryUntilSettled(routing.call.release(sessionId), 'Unable to release a call');
    return run(Effect.andThen(Effect.sleep(releaseDelay), release), 'Failed to release a call');
  };

  /** The number of the connection in use when the server last reported each call, in a push message or a response. */
  const connectionNumbers = new Map<CallSessionId, number>();
  const hangUpHere = (leg: CallLegId) =>
    Effect.andThen(ActivityManager.hangupCall(leg.sessionId, leg.tag), removeCall(leg));
  /** Ends a call on the server. If that fails, the call stays on screen, so that the user can retry. */
  const releaseCall = (leg: CallLegId) =>
    Effect.catch(
      confirmByPush(
        routing.call.release(leg.sessionId),
        state.source,
        untilOutcomeKnown,
        ({ calling }) => !CallingStateSyntax.findCall(calling, leg),
      ),
      (failure) => (failure.reason === 'Overtaken' || hasEnded(leg.sessionId) ? Effect.void : Effect.fail(failure)),
    );

  const latest = makeTakeLatest<'pushAddress'>();
  const storePushAddress = StateManager.appId.pipe(
    Effect.mapError(({ message }): RequestFailure => ({ reason: 'NotArrived', message })),
    Effect.flatMap((appId) => state.part('appId').set(appId)),
  );

  return {
    /** Reads the phone's push address, without which the user cannot call. On a bad connection, this may fail at first. */
    readPushAddress: latest('pushAddress', retryUntilSettled(storePushAddress, 'Unable to read the push address')),
    dialReliably,
    /**
     * Calls a user or contact. If the app shows calls itself and already has a call with them, shows that call instead.
     * Passing `knownName` saves looking up the name.
     */
    dialEndPoint: (party: CallEndPoint, knownName?: string) =>
      Effect.gen(function* () {
        const { addressBookId: abId } = state.now().addressBook;
        const target = CallEndPointSyntax.toDialTarget(party, abId, userId);
        if (!target) return;
        const name = knownName ?? (yield* Effect.orElseSucceed(endPointName(party), () => ''));
        const partyId = party.__tpe === 'ContactEndPoint' ? party.contactId : JSON.stringify(party);
        const dial = dialReliably(partyId, callService.dial(target, name));
        if (hasNativeCallScreen) return yield* dial;

        const call = {
          info: describeDialledCall(party, { abId, name, sessionId: placeholderLeg.sessionId }),
          since: yield* Clock.currentTimeMillis,
        };
        const going = yield* calls.modify((calling) => {
          const found = CallingStateSyntax.findCallWith(calling, party);
          return [found ? calling : CallingStateSyntax.addPlaceholder(calling, call), found];
        });
        if (going) return yield* CallingStateSyntax.isDialling(going) ? Effect.void : show(going.leg);

        const drop = calls.update((calling) => CallingStateSyntax.removePlaceholder(calling, party));
        const sessionId = yield* Effect.onError(dial, () => drop);
        if (!sessionId) return yield* drop; // the call began although the response was lost, or the user has signed out
        attempts.delete(partyId); // the call is now in the list of calls, which prevents a second one until it ends
        connectionNumbers.set(sessionId, state.now().connectionCount);
        const leg: CallLegId = { sessionId, tag: placeholderLeg.tag };
        const isAwaited = yield* calls.modify((calling) => {
          const changed = CallingStateSyntax.assignCallSession(calling, party, leg);
          return [changed, changed !== calling];
        });
        if (isAwaited) yield* show(leg);
      }),

    /** Handles a call event from the native call module or its replacement. A new call opens its screen. */
    applyReport,
    /** Handles a push message about a call. Does nothing if a native call module reports the calls. */
    applyPush: (news: CallPush) =>
      Effect.suspend(() => {
        const { sessionId, localParty, released } = news;
        // The server may also push the calls of colleagues. If one of them rings for the user, too, it has the same id.
        if (localParty.__tpe === 'UserEndPoint' && localParty.userId !== userId) return Effect.void;
        // The user has one leg in each call. The tag that the server pushes may differ from that of a dialled call.
        const { tag } = placeholderLeg;
        connectionNumbers.set(sessionId, state.now().connectionCount);
        // The native call screen does not report calls, but the transfer screen of an ended call has to close.
        if (hasNativeCallScreen && released) {
          endedCalls.add(sessionId);
          return removeCall({ sessionId, tag });
        }
        if (!fallbackCallTracker) return Effect.void;
        const call = FullCallInfo.write(toFullCallInfo(state.now(), news));
        if (call instanceof JsonFailure) return Effect.fail(call);
        fallbackCallTracker.updateCall(call as never, tag);
        return Effect.void;
      }),
    /**
     * Removes the calls that ended while the app was disconnected. After a reconnect, the server pushes all ongoing
     * calls, so any other call has probably ended.
     */
    removeEndedCalls: Effect.suspend(() => {
      const { connectionCount } = state.now();
      const isMissing = ({ leg }: ActiveCall) => (connectionNumbers.get(leg.sessionId) ?? 0) < connectionCount;
      const removal = Effect.gen(function* () {
        yield* Effect.sleep(activeCallsTimeout);
        const shown = CallingStateSyntax.shownCalls(calls.now());
        // The server may push ongoing calls later or not at all. Then at least it reports when the user hangs up.
        if (shown.every(isMissing)) yield* untilOffPhone;
        yield* Effect.forEach(shown.filter(isMissing), ({ leg }) => hangUpHere(leg));
      });
      return fallbackCallTracker ? run(removal, 'Failed to remove ended calls') : Effect.void;
    }),

    removeCall,
    hangUp: (leg: CallLegId) => Effect.andThen(fallbackCallTracker ? releaseCall(leg) : Effect.void, hangUpHere(leg)),
    /** Ends all calls on this device, so that the next user does not see them. */
    removeAll: Effect.suspend(() =>
      Effect.forEach(CallingStateSyntax.shownCalls(calls.now()), ({ leg }) => Effect.ignore(hangUpHere(leg))),
    ),

    /** Connects the other parties of two calls with each other. */
    join: (sessionId: CallSessionId, other: CallSessionId) =>
      requestTransfer(sessionId, routing.call.join(sessionId, other), () => [sessionId, other].every(hasEnded)),
    /** Transfers a call. Releases it only after the transfer has succeeded; until then the customer stays on hold. */
    transfer: (sessionId: CallSessionId, to: CallEndPoint) =>
      Effect.tap(
        requestTransfer(sessionId, routing.call.transfer(sessionId, to), () => transferredCalls.has(sessionId)),
        (isTransferred) => (isTransferred ? releaseTransferredCall(sessionId) : Effect.void),
      ),
  };
};
export type Calls = ReturnType<typeof makeCalls>;
