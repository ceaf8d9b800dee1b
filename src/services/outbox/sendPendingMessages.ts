import { maxPushDelay } from '../../core/confirmByPush';
import type { RequestFailure } from '../../core/RequestFailure';
import { hasServiceResponded, retryUntilAnswered, retryUntilSettled } from '../../core/retryUntilSettled';
import { forEachValue, type Source } from '../../core/SourceRef';
import { makeTakeLatest } from '../../core/takeLatest';
import { startInScope } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { OutgoingMessage, UnsentMessages } from './UnsentMessages';
import * as UnsentMessagesSyntax from './UnsentMessagesSyntax';

/** Tells `sendPendingMessages` how to send messages in one kind of place, such as chats or tasks. `K` is the key of a place. */
export interface Outbox<K, W extends UnsentMessages> {
  /** Emits after every change of `getAll`. */
  readonly source: Source<unknown>;
  readonly getAll: () => ReadonlyMap<K, W>;
  readonly change: (place: K, by: (written: W) => W) => Effect.Effect<unknown>;
  readonly send: (place: K, copy: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** Loads the newest messages of a place. Pending ones that are found among them are removed or hidden. */
  readonly findSentMessages: (place: K, copy: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** The log message for a failed attempt to send. */
  readonly failureMessage?: string;
  /** What to do with a message that the server has refused. `applyRefusal` by default. */
  readonly onRefusal?: typeof UnsentMessagesSyntax.applyRefusal;
}

/**
 * Sends all pending messages. In each place they go one by one, to arrive in order. Each is retried until the server
 * responds or the message is removed from the state, which also cancels its request. `newConnection` ends at the next
 * reconnect, to resend at once: pass it only if the server discards duplicates.
 */
export const sendPendingMessages = <K, W extends UnsentMessages>(
  {
    source,
    getAll,
    change,
    send,
    findSentMessages,
    onRefusal = UnsentMessagesSyntax.applyRefusal,
    failureMessage = 'Unable to send what was written',
  }: Outbox<K, W>,
  newConnection: Effect.Effect<unknown> = Effect.never,
) =>
  Effect.scoped(
    Effect.gen(function* () {
      const scope = yield* Effect.scope;
      const latestLook = makeTakeLatest<K>();
      const pendingIn = (place: K) => getAll().get(place)?.pending ?? [];
      const findNextToSend = (place: K) => UnsentMessagesSyntax.nextToSend(getAll().get(place));

      const untilRemoved = (place: K, { id }: OutgoingMessage) =>
        Effect.flatMap(source.subscribe, (changes) =>
          Effect.repeat(changes.next, { while: () => pendingIn(place).some((one) => one.id === id) }),
        );
      const findSentLater = (place: K, copy: OutgoingMessage) => {
        const findIfPending = Effect.suspend(() =>
          pendingIn(place).some(({ isAccepted }) => isAccepted) ? findSentMessages(place, copy) : Effect.void,
        );
        return Effect.delay(retryUntilSettled(findIfPending, 'Unable to look for what was sent'), maxPushDelay);
      };
      const deliver = (place: K, copy: OutgoingMessage) =>
        Effect.gen(function* () {
          const answer = yield* Effect.result(
            retryUntilAnswered(send(place, copy), failureMessage, hasServiceResponded),
          );
          if (Result.isSuccess(answer)) {
            yield* change(place, (written) => UnsentMessagesSyntax.markAccepted(written, copy.id));
            return yield* startInScope(
              scope,
              latestLook(place, findSentLater(place, copy)),
              'Failed to look for what was sent',
            );
          }
          yield* retryUntilSettled(findSentMessages(place, copy), 'Unable to look for what was sent'); // maybe a duplicate was refused
          yield* change(place, (written) => onRefusal(written, copy.id, answer.failure));
        });

      const busyPlaces = new Set<K>();
      const sendAll = (place: K) =>
        Effect.gen(function* () {
          for (let copy = findNextToSend(place); copy; copy = findNextToSend(place)) {
            yield* Effect.raceFirst(deliver(place, copy), Effect.raceFirst(untilRemoved(place, copy), newConnection));
          }
        });
      const startSending = (place: K) =>
        Effect.suspend(() => {
          if (busyPlaces.has(place) || !findNextToSend(place)) return Effect.void;
          busyPlaces.add(place);
          const done = Effect.sync(() => busyPlaces.delete(place));
          return startInScope(scope, Effect.ensuring(sendAll(place), done), 'Failed to send what was written');
        });
      yield* forEachValue(source, () => Effect.forEach(getAll().keys(), startSending, { discard: true }));
    }),
  );
