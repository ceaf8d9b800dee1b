import type { Codec } from '../../core/Codec';
import { change } from '../../core/change';
import { JsonFailure } from '../../core/JsonFailure';
import { parseJson } from '../../core/parseJson';
import { Effect } from '../../effect';
import { FullCallInfo } from '../../messages/call/FullCallInfo';
import * as RecentDialSyntax from '../../messages/call/RecentDialSyntax';
import { CallSessionId } from '../../messages/shared/Ids';
import { hasNativeCallScreen, reEmitCallEvents } from '../../platform/ActivityManagerModule';
import type { NativeEvent, NativeEventPayloads } from '../../platform/NativeEventPayloads';
import { listen } from '../../platform/NativeEvents';
import { isAndroid } from '../../platform/Platform';
import { StateManager } from '../../services/StateManager';
import type { CallingState } from '../../session/call/CallingState';
import type { Session } from '../../session/Session';
import { startCall } from '../../ui/components/call/startCall';
import type { Action } from '../../ui/framework/component';
import { type LaunchActions, notificationEvents, parseNotificationEvent } from './launchParameters';
import { respondToRoomInvitation } from './respondToRoomInvitation';

const eventFailureText = (event: string) => `Problem in Event Emitter listener for type: ${event}`;

/**
 * Starts all actions that a pressed phone notification asks for, without waiting for them. Resolves with false if the
 * notification asks for nothing.
 */
export const runLaunchActions = (
  session: Session,
  { initialRoute, launchTasks, launchComment, invitationResponse, openNotifications }: LaunchActions,
  logText = 'Failed to run a launch action',
) => {
  const steps = [
    initialRoute && session.runtime.navigator.push(initialRoute),
    (launchComment || launchTasks.length > 0) && session.feed.markTasksSeen(launchTasks, launchComment),
    invitationResponse && respondToRoomInvitation(session, invitationResponse),
    openNotifications && session.runtime.navigator.openDrawer('right'),
  ].filter((step) => step !== undefined && step !== false);
  return Effect.as(
    Effect.forEach(steps, (step: Action) => session.run(step, logText)),
    steps.length > 0,
  );
};

type Handlers = {
  readonly [Event in NativeEvent]?: (payload: NativeEventPayloads[Event]) => Effect.Effect<unknown, unknown>;
};

const readOrFail = <A>(codec: Codec<A>, value: unknown): Effect.Effect<A, Error> => {
  const known = value instanceof JsonFailure ? value : codec.read(value);
  return known instanceof JsonFailure ? Effect.fail(new Error(known.safeMessage)) : Effect.succeed(known);
};

const handlersOf = (session: Session): Handlers => {
  const { calls, state } = session;
  const notificationHandlers: Handlers = Object.fromEntries(
    notificationEvents.map((event) => [
      event,
      (payload: unknown) =>
        Effect.flatMap(
          runLaunchActions(session, parseNotificationEvent(event, payload), eventFailureText(event)),
          (isKnown) => (isKnown ? Effect.void : Effect.fail(new Error('The event contains no known action'))),
        ),
    ]),
  );
  const changeCalling = (changes: Partial<CallingState>) =>
    state.part('calling').update((calling) => change(calling, changes));
  return {
    ...notificationHandlers,
    ...(!hasNativeCallScreen && {
      call: ({ payload, legTag }) =>
        Effect.flatMap(readOrFail(FullCallInfo, parseJson(payload)), (call) => calls.applyReport(call, legTag)),
      hangUpCall: ({ sessionId, legTag }) =>
        Effect.flatMap(readOrFail(CallSessionId, sessionId), (known) =>
          calls.removeCall({ sessionId: known, tag: legTag }),
        ),
      speaker: ({ speaker }) => changeCalling({ speakerOn: Boolean(speaker) }),
      microphone: ({ microphone }) => changeCalling({ microphoneOn: Boolean(microphone) }),
    }),
  };
};

/** Calls the party that the user selects in the phone's own list of recent calls. */
const redialLast = (session: Session) =>
  Effect.forever(
    Effect.flatMap(StateManager.recentDial, (dial) => {
      const party = RecentDialSyntax.toCallEndPoint(dial);
      return party ? startCall(session, party) : Effect.void;
    }),
  );

/** Handles the events of the phone until the session ends. */
export const handlePhoneEvents = (session: Session) => {
  const listening = Object.entries(handlersOf(session)).map(([event, handle]) => {
    const hear = (payload: unknown) =>
      Effect.runSync(
        session.run(
          Effect.suspend(() => (handle as (payload: unknown) => Action)(payload)),
          eventFailureText(event),
        ),
      );
    return Effect.acquireRelease(listen(event as NativeEvent, hear), (stop) => stop);
  });
  const reportCalls = hasNativeCallScreen ? Effect.void : reEmitCallEvents;
  const follow = Effect.scoped(
    Effect.andThen(Effect.all(listening), Effect.andThen(Effect.ignore(reportCalls), Effect.never)),
  );
  return Effect.andThen(
    session.run(follow, 'Failed to handle phone events'),
    isAndroid ? Effect.void : session.run(redialLast(session), 'Failed to redial a recent call'),
  );
};
