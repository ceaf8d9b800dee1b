import { change } from '../../core/change';
import { Logger } from '../../core/Logger';
import { beginAnew, pauseAfter } from '../../core/pause';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeTopic } from '../../core/SourceRef';
import { makeWebSocketService } from '../../core/WebSocketService';
import type { WSMessage } from '../../core/WSMessage';
import { Clock, Deferred, Effect, Exit, Option, Result } from '../../effect';
import * as Network from '../../platform/Network';
import { isAndroid } from '../../platform/Platform';
import type { ConnectionProblem, MainScreenState } from '../MainScreenState';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import { happens, repeatInFront } from '../repeatInFront';
import type { SessionContext } from '../SessionContext';

/** How long the first connection may take before the app is shown as offline. */
const timeToBegin = '5 seconds';
/** The server's first message is the connection's id. Without it by then, the connection is dead. */
const timeForId = '30 seconds';
/** After this much silence (ms) a connection may be dead, so a new one is opened. */
const longSilence = 120_000;
/** The allowed silence (ms) doubles with each reconnect up to this limit, because there may be nothing to push. */
const longestSilence = 5 * longSilence;
/** If a message arrived within this time (ms), the connection is alive and nothing was missed. */
const shortSilence = 10_000;
const path = isAndroid ? '/user/ws' : '/user/ws/websocket';

const notConnected: RequestFailure = { reason: 'NotArrived', message: 'The app is not connected' };

/** Whether the server has sent all users over the current connection. */
const isTold = ({ connectionId, userAuxTeam }: MainScreenState) =>
  connectionId !== undefined && userAuxTeam.toldBy === connectionId;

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
  const renewals = makeTopic<void>();
  interface Connection {
    readonly close: Effect.Effect<void>;
    readonly lost: Deferred.Deferred<void>;
  }
  /** The connection in use. A new one takes over with its first message. */
  let serving: Connection | undefined;
  let heardAt = 0;
  /** How long (ms) the connection may be silent before the app reconnects. */
  let patience = longSilence;

  /** Stores why the app is offline, if it is. Keeps the id of a silent connection, which may still recover. */
  const tell = (connectionProblem?: ConnectionProblem) =>
    state.update((main) => change(main, { connectionId: serving && main.connectionId, connectionProblem }));
  const end = (problem?: ConnectionProblem) =>
    Effect.suspend(() => {
      const ended = serving;
      serving = undefined;
      return Effect.andThen(ended?.close ?? Effect.void, tell(problem));
    });

  /** Opens a connection. Completes once the connection is in use, or with the reason why it failed. */
  const connect = Effect.gen(function* () {
    yield* userStates.setMarkedUsers(new Set());
    const token = yield* Effect.result(httpService.token({ verify: true }));
    if (Result.isFailure(token)) {
      Logger.error('Unable to retrieve HTTP token', token.failure);
      return token.failure === 'InvalidCredentials' ? 'LoginRefused' : 'Offline';
    }
    const { server, text } = token.success;
    const clock = yield* Effect.clockWith(Effect.succeed); // message handlers run outside of this effect
    const socket = makeSocket();
    const begun = Deferred.makeUnsafe<void>();
    const connection: Connection = { close: socket.close, lost: Deferred.makeUnsafe() };
    const onClose = Effect.suspend(() => {
      Deferred.doneUnsafe(connection.lost, Exit.void);
      return serving === connection ? end('Offline') : Effect.void;
    });
    yield* socket.handle({
      onMessage: (message) =>
        Effect.gen(function* () {
          heardAt = clock.currentTimeMillisUnsafe();
          if (serving !== connection) {
            const before = serving;
            serving = connection;
            Deferred.doneUnsafe(begun, Exit.void);
            if (before) yield* before.close;
          }
          if (!state.now().connectionProblem) return yield* onMessage(message);
          yield* tell();
          yield* Effect.ensuring(onMessage(message), Effect.sync(beginAnew));
        }),
      onClose,
      onError: () => {
        patience = longSilence; // a connection that does not close properly was dead, so silence is suspicious again
        return onClose; // a socket that failed to open never reports its closing
      },
    });
    const outcome = Effect.raceFirst(Deferred.await(begun), Deferred.await(connection.lost));
    yield* socket
      .open(server, `${path}?a=${text}`)
      .pipe(
        Effect.andThen(Effect.timeoutOption(outcome, timeForId)),
        Effect.ensuring(Effect.suspend(() => (serving === connection ? Effect.void : socket.close))),
      );
    return serving === connection ? undefined : 'Offline';
  });

  /** Shows the app as offline if the first connection takes too long. */
  const tellSlowness = Effect.sleep(timeToBegin).pipe(
    Effect.andThen(Effect.suspend(() => (serving ? Effect.void : tell('Offline')))),
    Effect.andThen(Effect.never),
  );
  /** Completes when the connection has been silent for too long. */
  const staysSilent = Effect.gen(function* () {
    for (;;) {
      const silence = (yield* Clock.currentTimeMillis) - heardAt;
      if (silence >= patience) break;
      // The service itself may be unreachable. If so, the app reconnects early, which shows it as offline.
      if (silence >= longSilence && Result.isFailure(yield* Effect.result(httpService.token({ verify: true })))) return;
      yield* Effect.sleep(longSilence - (silence % longSilence));
    }
    patience = Math.min(2 * patience, longestSilence);
  });

  /** Reconnects. Resolves with the state once the new connection has delivered all users, or `orUntil` holds. */
  const renew = (orUntil: (main: MainScreenState) => boolean) =>
    Effect.gen(function* () {
      const { next } = yield* state.source.subscribe;
      const main = state.now();
      const doubted = isTold(main) ? main.connectionId : undefined;
      if (doubted && !main.connectionProblem) renewals.publish(); // otherwise the app is already reconnecting
      return yield* Effect.repeat(next, {
        until: (after) => orUntil(after) || (isTold(after) && after.connectionId !== doubted),
      });
    });

  return {
    /** Keeps a connection open while the effect runs. */
    keepConnected: Effect.flatMap(httpService.unanswered.subscribe, ({ next }) => {
      /** Completes when a request has timed out and no push message has arrived since that request was sent. */
      const isDeaf = Effect.repeat(next, { until: (sentAt) => heardAt < sentAt });
      const work = Effect.gen(function* () {
        patience = longSilence;
        for (;;) {
          const began = yield* Clock.currentTimeMillis;
          const problem = yield* Effect.raceFirst(connect, tellSlowness);
          if (problem && heardAt <= began) {
            yield* problem === 'LoginRefused' ? end(problem) : tell(problem);
          } else if (serving) {
            yield* Effect.raceFirst(Deferred.await(serving.lost), Effect.raceFirst(isDeaf, staysSilent));
          }
          yield* Effect.sleep(pauseAfter(0)); // the pause never grows, because calls cannot ring while disconnected
        }
      });
      const doubt = Effect.raceFirst(
        happens(Network.listen),
        happens((hear) => Effect.sync(() => Effect.sync(renewals.listen(hear)))),
      );
      return Effect.ensuring(repeatInFront(Effect.raceFirst(work, doubt)), end());
    }),

    /** Reconnects and waits until the server has sent all users: by then it has also pushed all earlier changes. */
    renewed: renew(() => false),
    /** Completes once the state is certainly up to date, if necessary after a reconnect. Fails while offline. */
    makeSure: Effect.gen(function* () {
      const main = yield* state.get;
      const now = yield* Clock.currentTimeMillis;
      if (MainScreenStateSyntax.isConnected(main) && isTold(main) && now - heardAt < shortSilence) return;
      const later = yield* Effect.timeoutOption(
        renew((after) => !MainScreenStateSyntax.isConnected(after)),
        timeForId,
      );
      if (Option.isNone(later) || !MainScreenStateSyntax.isConnected(later.value)) yield* Effect.fail(notConnected);
    }),
  };
};
export type PushChannel = ReturnType<typeof makePushChannel>;
