import { maxPushDelay } from '../../core/confirmByPush';
import type { RequestFailure } from '../../core/RequestFailure';
import { hasServiceResponded, retryUntilFinal, retryUntilSettled } from '../../core/retryUntilSettled';
import { forEachValue, type Source, waitUntil } from '../../core/SourceRef';
import { makeTakeLatest } from '../../core/takeLatest';
import { startInScope } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { OutgoingMessage, UnsentMessages } from './UnsentMessages';
import * as UnsentMessagesSyntax from './UnsentMessagesSyntax';

/**
 * Tells `sendPendingMessages` how to send one kind of message: chat messages, comments on tasks, notes on contacts or
 * messages to customers. `K` identifies the chat, task, contact or conversation.
 */
export interface Outbox<K, W extends UnsentMessages> {
  /** Emits whenever the result of `getAll` changes. */
  readonly source: Source<unknown>;
  readonly getAll: () => ReadonlyMap<K, UnsentMessages>;
  readonly change: (key: K, by: (state: W) => W) => Effect.Effect<unknown>;
  readonly send: (key: K, message: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** Loads the newest messages of `key` from the server. Removes or hides the pending messages that are among them. */
  readonly confirmSentMessages: (key: K, message: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** The log message for a failed attempt to send. */
  readonly failureMessage?: string;
  /** What to do with a message that could not be sent. `applyRefusal` by default. */
  readonly onRefusal?: typeof UnsentMessagesSyntax.applyRefusal;
}

/**
 * Sends all pending messages, one at a time in each chat, task, contact or conversation, so that they arrive in order.
 * Resends a message until the server responds or the message is removed from the state, which cancels its request. When
 * `untilReconnected` completes, resends at once. Pass it only if the server discards duplicates.
 */
export const sendPendingMessages = <K, W extends UnsentMessages>(
  {
    source,
    getAll,
    change,
    send,
    confirmSentMessages,
    onRefusal = UnsentMessagesSyntax.applyRefusal,
    failureMessage = 'Unable to send a message',
  }: Outbox<K, W>,
  untilReconnected: Effect.Effect<unknown> = Effect.never,
) =>
  Effect.scoped(
    Effect.gen(function* () {
      const scope = yield* Effect.scope;
      const latestLook = makeTakeLatest<K>();
      const pendingIn = (key: K) => getAll().get(key)?.pending ?? [];
      const findNextToSend = (key: K) => UnsentMessagesSyntax.nextToSend(getAll().get(key));

      const untilRemoved = (key: K, { id }: OutgoingMessage) =>
        waitUntil(source, () => pendingIn(key).every((one) => one.id !== id));
      const confirmLater = (key: K, message: OutgoingMessage) => {
        const confirmIfPending = Effect.suspend(() =>
          pendingIn(key).some(({ isAccepted }) => isAccepted) ? confirmSentMessages(key, message) : Effect.void,
        );
        return Effect.delay(
          retryUntilSettled(confirmIfPending, 'Unable to check whether a message has arrived'),
          maxPushDelay,
        );
      };
      const deliver = (key: K, message: OutgoingMessage) =>
        Effect.gen(function* () {
          const result = yield* Effect.result(retryUntilFinal(send(key, message), failureMessage, hasServiceResponded));
          if (Result.isSuccess(result)) {
            yield* change(key, (state) => UnsentMessagesSyntax.markAccepted(state, message.id));
            return yield* startInScope(
              scope,
              latestLook(key, confirmLater(key, message)),
              'Failed to check whether a message has arrived',
            );
          }
          // The server may have refused a duplicate of a message that has arrived.
          yield* retryUntilSettled(confirmSentMessages(key, message), 'Unable to check whether a message has arrived');
          yield* change(key, (state) => onRefusal(state, message.id, result.failure));
        });

      const busyKeys = new Set<K>();
      const sendAll = (key: K) =>
        Effect.gen(function* () {
          for (let message = findNextToSend(key); message; message = findNextToSend(key)) {
            yield* Effect.raceFirst(
              deliver(key, message),
              Effect.raceFirst(untilRemoved(key, message), untilReconnected),
            );
          }
        });
      const startSending = (key: K) =>
        Effect.suspend(() => {
          if (busyKeys.has(key) || !findNextToSend(key)) return Effect.void;
          busyKeys.add(key);
          const done = Effect.sync(() => busyKeys.delete(key));
          return startInScope(scope, Effect.ensuring(sendAll(key), done), 'Failed to send pending messages');
        });
      yield* forEachValue(source, () => Effect.forEach(getAll().keys(), startSending, { discard: true }));
    }),
  );
