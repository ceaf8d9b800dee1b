import { change } from '../../core/change';
import { Logger } from '../../core/Logger';
import { getBackoffMs, resetBackoff } from '../../core/pause';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeTopic, waitUntil } from '../../core/SourceRef';
import { makeWebSocketService } from '../../core/WebSocketService';
import type { WSMessage } from '../../core/WSMessage';
import { Clock, Deferred, Effect, Exit, Option, Result } from '../../effect';
import { repeatWithForegroundRestart, untilNextEvent } from '../../platform/foreground';
import * as Network from '../../platform/Network';
import { isAndroid } from '../../platform/Platform';
import type { ConnectionProblem, MainScreenState } from '../MainScreenState';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import type { SessionContext } from '../SessionContext';

/** How long a new connection may take before the app is shown as offline if it has no other one. */
const openingTimeout = '5 seconds';
/** How long a new connection may take to deliver the server's first message. */
const firstMessageTimeout = '30 seconds';
/** How long the server may take to send all users on a new connection. */
const usersTimeout = '5 seconds';
/** How long a server that is alive may take to confirm that the app closes a connection. */
const closingTimeout = '1 second';
/** After this much silence (ms) a connection may be dead, so a new one is opened. */
const initialAllowedSilenceMs = 120_000;
/**
 * The upper limit (ms) of the allowed silence. The allowed silence doubles each time it is exceeded, because the server
 * may simply have nothing to push.
 */
const maxAllowedSilenceMs = 5 * initialAllowedSilenceMs;
/** If a message arrived within this time (ms), the connection is alive and nothing was missed. */
const recentMessageMs = 10_000;
const path = isAndroid ? '/user/ws' : '/user/ws/websocket';

const notConnected: RequestFailure = { reason: 'NotArrived', message: 'The app is not connected' };

/**
 * Keeps the push connection open. The app never sends on it, so a dead connection may go unnoticed. The app therefore
 * reconnects when in doubt, and uses the old connection until the new one delivers its first message.
 */
export const makePushChannel = (
  { runtime, state }: Pick<SessionContext, 'runtime' | 'state'>,
  onMessage: (message: WSMessage) => Effect.Effect<unknown, unknown>,
  makeSocket = makeWebSocketService,
) => {
  const { httpService, userStates } = runtime;
  const reconnectRequests = makeTopic<void>();
  interface Connection {
    readonly close: Effect.Effect<void>;
    readonly lost: Deferred.Deferred<void>;
  }
  /** The connection in use. A new connection takes over when it delivers its first message. */
  let activeConnection: Connection | undefined;
  let lastMessageAt = 0;
  /** How long (ms) the connection may be silent before the app reconnects. */
  let allowedSilenceMs = initialAllowedSilenceMs;
  /** The last connection (its `connectionCount`) on which the app has waited `usersTimeout` for the users. */
  let lastWaitedOn = 0;

  /** Sets or clears the connection problem. Keeps `connectionId` while there is a connection that may still recover. */
  const setConnectionProblem = (connectionProblem?: ConnectionProblem) =>
    state.update((main) => change(main, { connectionId: activeConnection && main.connectionId, connectionProblem }));
  const disconnect = (problem?: ConnectionProblem) =>
    Effect.suspend(() => {
      const ended = activeConnection;
      activeConnection = undefined;
      return Effect.andThen(ended?.close ?? Effect.void, setConnectionProblem(problem));
    });

  /** Opens a connection. Completes once the connection is in use, or with the reason why it failed. */
  const connect: Effect.Effect<ConnectionProblem | undefined> = Effect.gen(function* () {
    yield* userStates.setMarkedUsers(new Set());
    const token = yield* Effect.result(httpService.token({ verify: true }));
    if (Result.isFailure(token)) {
      Logger.error('Unable to retrieve HTTP token', token.failure);
      return token.failure === 'InvalidCredentials' ? 'LoginRefused' : 'Offline';
    }
    const { server, text } = token.success;
    const clock = yield* Effect.clockWith(Effect.succeed); // message handlers run outside of this effect
    const socket = makeSocket();
    const firstMessageArrived = Deferred.makeUnsafe<void>();
    const connection: Connection = { close: socket.close, lost: Deferred.makeUnsafe() };
    const onClose = Effect.sync(() => {
      if (activeConnection === connection) activeConnection = undefined;
      Deferred.doneUnsafe(connection.lost, Exit.void);
    });
    yield* socket.setHandlers({
      onMessage: (message) =>
        Effect.gen(function* () {
          lastMessageAt = clock.currentTimeMillisUnsafe();
          if (activeConnection !== connection) {
            const before = activeConnection;
            activeConnection = connection;
            yield* state.part('connectionCount').update((count) => count + 1);
            Deferred.doneUnsafe(firstMessageArrived, Exit.void);
            if (before) yield* before.close;
          }
          if (!state.now().connectionProblem) return yield* onMessage(message);
          yield* setConnectionProblem();
          yield* Effect.ensuring(onMessage(message), Effect.sync(resetBackoff));
        }),
      onClose,
      onError: () => {
        // The replaced connection was dead, not just idle. So the app allows only a short silence again.
        const wasReplaced = Deferred.isDoneUnsafe(firstMessageArrived) && activeConnection !== connection;
        if (wasReplaced) allowedSilenceMs = initialAllowedSilenceMs;
        return onClose; // a socket that could not be created has no close event
      },
    });
    const outcome = Effect.raceFirst(Deferred.await(firstMessageArrived), Deferred.await(connection.lost));
    const openedAt = clock.currentTimeMillisUnsafe();
    const openingResult = yield* socket
      .open(server, `${path}?a=${text}`)
      .pipe(
        Effect.andThen(Effect.timeoutOption(outcome, firstMessageTimeout)),
        Effect.ensuring(Effect.suspend(() => (activeConnection === connection ? Effect.void : socket.close))),
      );
    if (activeConnection === connection) return undefined;
    // If the new connection stays silent, the server may be overloaded. The old one is kept if it still delivers messages.
    if (!activeConnection || (Option.isNone(openingResult) && lastMessageAt > openedAt)) return 'Offline';
    // The server may refuse a second connection, so the app tries again without the old one.
    const { close, lost } = activeConnection;
    activeConnection = undefined;
    yield* Effect.andThen(close, Effect.timeoutOption(Deferred.await(lost), closingTimeout));
    return yield* connect;
  });

  /** Shows the app as offline if it has no connection, and opening one takes too long. */
  const reportSlowConnection = Effect.gen(function* () {
    yield* Effect.sleep(openingTimeout);
    if (activeConnection) yield* Deferred.await(activeConnection.lost);
    yield* setConnectionProblem('Offline');
    return yield* Effect.never;
  });
  /** Completes when the connection has been silent for too long. */
  const untilSilentTooLong = Effect.gen(function* () {
    for (;;) {
      const silence = (yield* Clock.currentTimeMillis) - lastMessageAt;
      if (silence >= allowedSilenceMs) break;
      // If the service is unreachable, reconnects early. The attempt fails, and the app is shown as offline.
      if (
        silence >= initialAllowedSilenceMs &&
        Result.isFailure(yield* Effect.result(httpService.token({ verify: true })))
      )
        return;
      yield* Effect.sleep(initialAllowedSilenceMs - (silence % initialAllowedSilenceMs));
    }
    allowedSilenceMs = Math.min(2 * allowedSilenceMs, maxAllowedSilenceMs);
  });

  const stopWaitingForUsers = Effect.gen(function* () {
    yield* Effect.sleep(usersTimeout);
    lastWaitedOn = state.now().connectionCount;
    yield* state.update((main) => main); // notifies `reconnect`
  });
  /**
   * Whether the app has the users' current profiles, or need not wait for them any longer. Some servers may send them only
   * once for each sign-in. So after two connections without them, the app does not wait for them on the next one.
   */
  const hasCurrentUsers = ({ connectionId, connectionCount, usersConnection }: MainScreenState) => {
    const isWaitOver = lastWaitedOn === connectionCount || lastWaitedOn > usersConnection + 1;
    return connectionId !== undefined && (usersConnection === connectionCount || isWaitOver);
  };

  const reconnect = Effect.suspend(() => {
    const before = state.now();
    const wasReady = hasCurrentUsers(before);
    // If there is a connection problem, or the first messages are still arriving, the app is already reconnecting.
    if (wasReady && !before.connectionProblem) reconnectRequests.publish();
    const wantedConnection = before.connectionCount + (wasReady ? 1 : 0);
    return waitUntil(state.source, (after) => hasCurrentUsers(after) && after.connectionCount >= wantedConnection);
  });

  return {
    /** Keeps a connection open while the effect runs. */
    keepConnected: Effect.flatMap(httpService.lostRequestTimes.subscribe, ({ next }) => {
      /** Completes when a request gets no response and no push message has arrived since the request was sent. */
      const untilPushesMissing = Effect.repeat(next, { until: (sentAt) => lastMessageAt < sentAt });
      const stayConnected = Effect.gen(function* () {
        allowedSilenceMs = initialAllowedSilenceMs;
        for (;;) {
          const began = yield* Clock.currentTimeMillis;
          let problem = yield* Effect.raceFirst(connect, reportSlowConnection);
          if (activeConnection && (!problem || lastMessageAt > began)) {
            yield* Effect.raceAllFirst([
              Deferred.await(activeConnection.lost),
              untilPushesMissing,
              untilSilentTooLong,
              Effect.andThen(stopWaitingForUsers, Effect.never),
            ]);
            problem = undefined;
          }
          if (!activeConnection) problem ??= 'Offline';
          if (problem) yield* problem === 'LoginRefused' ? disconnect(problem) : setConnectionProblem(problem);
          yield* Effect.sleep(getBackoffMs(0)); // the pause never grows, because calls cannot ring while disconnected
        }
      });
      const untilReconnectRequested = Effect.raceFirst(
        untilNextEvent(Network.listen),
        untilNextEvent((hear) => Effect.sync(() => Effect.sync(reconnectRequests.listen(hear)))),
      );
      return Effect.ensuring(
        repeatWithForegroundRestart(Effect.raceFirst(stayConnected, untilReconnectRequested)),
        disconnect(),
      );
    }),

    /** Reconnects and waits until the users' profiles are up to date. The rest of the state may arrive a moment later. */
    reconnect,
    /** Completes once the users' profiles are up to date, if necessary after a reconnect. Fails while offline. */
    ensureProfilesCurrent: Effect.gen(function* () {
      const main = yield* state.get;
      const now = yield* Clock.currentTimeMillis;
      if (MainScreenStateSyntax.isConnected(main) && hasCurrentUsers(main) && now - lastMessageAt < recentMessageMs)
        return;
      const untilOffline = waitUntil(state.source, (after) => !MainScreenStateSyntax.isConnected(after));
      const untilFailed = Effect.timeoutOption(untilOffline, firstMessageTimeout);
      yield* Effect.raceFirst(reconnect, Effect.andThen(untilFailed, Effect.fail(notConnected)));
    }),
  };
};
export type PushChannel = ReturnType<typeof makePushChannel>;
