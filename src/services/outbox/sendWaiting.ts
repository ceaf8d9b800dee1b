import { makeLatestOnly } from '../../core/latestOnly';
import { timeForPush } from '../../core/orPushed';
import type { RequestFailure } from '../../core/RequestFailure';
import { follow, type Source } from '../../core/SourceRef';
import { insist, isAnswered, untilAnswered } from '../../core/untilAnswered';
import { startIn } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { Copy, Written } from './Written';
import * as WrittenSyntax from './WrittenSyntax';

/** The places of one kind in which people write: chats, tasks, contacts. */
export interface Outbox<K, W extends Written> {
  /** Tells of every change there. */
  readonly source: Source<unknown>;
  readonly all: () => ReadonlyMap<K, W>;
  readonly change: (place: K, by: (written: W) => W) => Effect.Effect<unknown>;
  readonly send: (place: K, copy: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** Reads what was written there last. What is recognised leaves the state, or is hidden. */
  readonly look: (place: K, copy: W['pending'][number]) => Effect.Effect<unknown, RequestFailure>;
  /** What is logged when the service does not take it, or says nothing. */
  readonly failed?: string;
  /** What becomes of something that the service does not take, where that is not the usual. */
  readonly refused?: typeof WrittenSyntax.applyRefusal;
}

/**
 * Sends what waits: in each place one after the other, so that all arrives in its order, and each until it is answered, or
 * has left the state. Whoever gives something up, or sees it where it belongs, only changes the state. Where the service
 * takes a copy only once, a new connection is worth another try at once.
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
          yield* untilAnswered(look(place, copy), 'Unable to look for what was sent'); // a refusal may be that of a repeat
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
