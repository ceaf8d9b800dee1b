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

/** A first connection that takes longer is told as missing. */
const timeToBegin = '5 seconds';
/** Each connection begins with its id. One without it by then is dead, though nobody has closed it. */
const timeForId = '30 seconds';
/** So may be one that has been silent for as long as this, in milliseconds. */
const longSilence = 120_000;
/** Where it is quiet, one that lives is silent for longer. */
const longestSilence = 5 * longSilence;
/** What was heard within this time shows that nothing has been missed. */
const shortSilence = 10_000;
const path = isAndroid ? '/user/ws' : '/user/ws/websocket';

const notConnected: RequestFailure = { reason: 'NotArrived', message: 'The app is not connected' };

/** Whether the present connection has told of all users. */
const isTold = ({ connectionId, userAuxTeam }: MainScreenState) =>
  connectionId !== undefined && userAuxTeam.toldBy === connectionId;

/**
 * The push connection. One that has died may never tell: the app does not send on it. So a new one is made whenever
 * there is reason for doubt, and the one before serves until the new one has begun.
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
  /** The only one whose messages count. */
  let serving: Connection | undefined;
  let heardAt = 0;
  /** How long the connection may be silent before a new one is made. */
  let patience = longSilence;

  /** A connection that is only silent stays: it may go on long before there can be another. */
  const tell = (connectionProblem?: ConnectionProblem) =>
    state.update((main) => change(main, { connectionId: serving && main.connectionId, connectionProblem }));
  const end = (problem?: ConnectionProblem) =>
    Effect.suspend(() => {
      const ended = serving;
      serving = undefined;
      return Effect.andThen(ended?.close ?? Effect.void, tell(problem));
    });

  /** Ends as soon as the new connection serves, or with the reason why there is none. */
  const connect = Effect.gen(function* () {
    yield* userStates.setMarkedUsers(new Set());
    const token = yield* Effect.result(httpService.token({ verify: true }));
    if (Result.isFailure(token)) {
      Logger.error('Unable to retrieve HTTP token', token.failure);
      return token.failure === 'InvalidCredentials' ? 'LoginRefused' : 'Offline';
    }
    const { server, text } = token.success;
    const clock = yield* Effect.clockWith(Effect.succeed); // messages arrive outside of this work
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
        patience = longSilence; // it did not even answer its closing
        return onClose; // one that cannot be made never closes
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

  /** While a first connection takes long, the user should know. */
  const tellSlowness = Effect.sleep(timeToBegin).pipe(
    Effect.andThen(Effect.suspend(() => (serving ? Effect.void : tell('Offline')))),
    Effect.andThen(Effect.never),
  );
  const staysSilent = Effect.gen(function* () {
    for (;;) {
      const silence = (yield* Clock.currentTimeMillis) - heardAt;
      if (silence >= patience) break;
      // The service itself may be out of reach.
      if (silence >= longSilence && Result.isFailure(yield* Effect.result(httpService.token({ verify: true })))) return;
      yield* Effect.sleep(longSilence - (silence % longSilence));
    }
    patience = Math.min(2 * patience, longestSilence);
  });

  /** Doubts the present connection, and yields the state as soon as one that began later has told of all users. */
  const renew = (orUntil: (main: MainScreenState) => boolean) =>
    Effect.gen(function* () {
      const { next } = yield* state.source.subscribe;
      const main = state.now();
      const doubted = isTold(main) ? main.connectionId : undefined;
      if (doubted && !main.connectionProblem) renewals.publish(); // else that is being done
      return yield* Effect.repeat(next, {
        until: (after) => orUntil(after) || (isTold(after) && after.connectionId !== doubted),
      });
    });

  return {
    /** Keeps a connection open for as long as it runs. */
    keepConnected: Effect.flatMap(httpService.unanswered.subscribe, ({ next }) => {
      /** A request got no answer, and nothing has come since it was sent. */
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
          yield* Effect.sleep(pauseAfter(0)); // not longer, as calls cannot ring until then
        }
      });
      const doubt = Effect.raceFirst(
        happens(Network.listen),
        happens((hear) => Effect.sync(() => Effect.sync(renewals.listen(hear)))),
      );
      return Effect.ensuring(repeatInFront(Effect.raceFirst(work, doubt)), end());
    }),

    /** Ends when a connection that began later has told of all users: what was done before has been pushed then. */
    renewed: renew(() => false),
    /** For what is only right if nothing has been missed: ends when that is certain, or refuses. */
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
