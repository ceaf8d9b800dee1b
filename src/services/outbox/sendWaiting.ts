import { makeLatestOnly } from '../../core/latestOnly';
import { timeForPush } from '../../core/orPushed';
import type { RequestFailure } from '../../core/RequestFailure';
import { follow, type Source } from '../../core/SourceRef';
import { insist, isAnswered, untilAnswered } from '../../core/untilAnswered';
import { startIn } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { Copy, Written } from './Written';
import * as WrittenSyntax from './WrittenSyntax';

/** Tells `sendWaiting` how to send messages in one kind of place, such as chats or tasks. `K` is the key of a place. */
export interface Outbox<K, W extends Written> {
  /** Emits after every change of `all`. */
  readonly source: Source<unknown>;
  readonly all: () => ReadonlyMap<K, W>;
  readonly change: (place: K, by: (written: W) => W) => Effect.Effect<unknown>;
  readonly send: (place: K, copy: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** Loads the newest messages of a place. Pending ones that are found among them are removed or hidden. */
  readonly look: (place: K, copy: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** The log message for a failed attempt to send. */
  readonly failed?: string;
  /** What to do with a message that the server has refused. `applyRefusal` by default. */
  readonly refused?: typeof WrittenSyntax.applyRefusal;
}

/**
 * Sends all pending messages. In each place they go one by one, to arrive in order. Each is retried until the server
 * responds or the message is removed from the state, which also cancels its request. `newConnection` ends at the next
 * reconnect, to resend at once: pass it only if the server discards duplicates.
 */
export const sendWaiting = <K, W extends Written>(
  {
    source,
    all,
    change,
    send,
    look,
    refused = WrittenSyntax.applyRefusal,
    failed = 'Unable to send what was written',
  }: Outbox<K, W>,
  newConnection: Effect.Effect<unknown> = Effect.never,
) =>
  Effect.scoped(
    Effect.gen(function* () {
      const scope = yield* Effect.scope;
      const latestLook = makeLatestOnly<K>();
      const pendingIn = (place: K) => all().get(place)?.pending ?? [];
      const next = (place: K) => WrittenSyntax.nextToSend(all().get(place));

      const hasGone = (place: K, { id }: Copy) =>
        Effect.flatMap(source.subscribe, (changes) =>
          Effect.repeat(changes.next, { while: () => pendingIn(place).some((one) => one.id === id) }),
        );
      const lookLater = (place: K, copy: Copy) => {
        const unlessSeen = Effect.suspend(() =>
          pendingIn(place).some(({ taken }) => taken) ? look(place, copy) : Effect.void,
        );
        return Effect.delay(untilAnswered(unlessSeen, 'Unable to look for what was sent'), timeForPush);
      };
      const deliver = (place: K, copy: Copy) =>
        Effect.gen(function* () {
          const answer = yield* Effect.result(insist(send(place, copy), failed, isAnswered));
          if (Result.isSuccess(answer)) {
            yield* change(place, (written) => WrittenSyntax.markTaken(written, copy.id));
            return yield* startIn(scope, latestLook(place, lookLater(place, copy)), 'Failed to look for what was sent');
          }
          yield* untilAnswered(look(place, copy), 'Unable to look for what was sent'); // maybe a duplicate was refused
          yield* change(place, (written) => refused(written, copy.id, answer.failure));
        });

      const atWork = new Set<K>();
      const sendAll = (place: K) =>
        Effect.gen(function* () {
          for (let copy = next(place); copy; copy = next(place)) {
            yield* Effect.raceFirst(deliver(place, copy), Effect.raceFirst(hasGone(place, copy), newConnection));
          }
        });
      const begin = (place: K) =>
        Effect.suspend(() => {
          if (atWork.has(place) || !next(place)) return Effect.void;
          atWork.add(place);
          const done = Effect.sync(() => atWork.delete(place));
          return startIn(scope, Effect.ensuring(sendAll(place), done), 'Failed to send what was written');
        });
      yield* follow(source, () => Effect.forEach(all().keys(), begin, { discard: true }));
    }),
  );
