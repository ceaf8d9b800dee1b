import { Effect, Result } from '../effect';
import { Logger } from './Logger';
import { makeLatestOnly } from './latestOnly';
import { canLoad } from './Pages';
import type { RequestFailure } from './RequestFailure';
import * as Tail from './Tail';
import { makeTurns } from './turns';
import { untilAnswered } from './untilAnswered';

interface Tails<K, A, T extends Tail.Tail<A>> {
  readonly order: Tail.TailOrder<A>;
  readonly tailOf: (place: K) => T;
  readonly change: (place: K, by: (tail: T) => T) => Effect.Effect<unknown>;
  /** Requests the page before an item, or the newest page. The newest item comes first. */
  readonly ask: (place: K, before: A | undefined) => Effect.Effect<readonly A[], RequestFailure>;
  /** Updates other fields of the list when the newest page adds items: a pending message may be among them. */
  readonly found: (tail: T, asked: T, news: readonly A[]) => T;
  /** The log message when a page fails to load. */
  readonly failed: string;
  /** Starts background work that stops when the lists are no longer needed. */
  readonly run: (work: Effect.Effect<void>, failed: string) => Effect.Effect<void>;
}

/** Loads the pages of lists that only grow: the newest when items may be missing there, and older ones on request. */
export const readTails = <K, A, T extends Tail.Tail<A>>(tails: Tails<K, A, T>) => {
  const { order, tailOf, change, ask, found, failed, run } = tails;
  const latest = makeLatestOnly<K>();
  const inTurn = makeTurns<K>();

  const askNewest = (place: K, asked: T, read: readonly A[] = []): Effect.Effect<readonly A[], RequestFailure> =>
    Effect.flatMap(ask(place, read.at(-1)), (page) => {
      const newest = [...read, ...page];
      return page.length > 0 && Tail.wantsMore(asked, newest, order)
        ? askNewest(place, asked, newest)
        : Effect.succeed(newest);
    });
  const readNewest = (place: K): Effect.Effect<void, RequestFailure> =>
    Effect.suspend(() => {
      const asked = tailOf(place);
      return askNewest(place, asked).pipe(
        Effect.tapError((failure) => change(place, (tail) => Tail.failNewest(tail, failure))),
        Effect.flatMap((newest) =>
          change(place, (tail) => {
            const news = newest.filter((item) => !tail.items.some((one) => order.compare(one, item) === 0));
            return Tail.joinNewest(found(tail, asked, news), asked, newest, order);
          }),
        ),
      );
    });
  /**
   * Loads the newest pages until nothing is missing. Only one call runs at a time per list: parallel calls would each
   * mark items as missed during the requests of the other, and never finish. `anyway` loads even if nothing is marked
   * as missed: the state of a closed list may have been discarded.
   */
  const readMissed = (place: K, anyway = false) =>
    inTurn(
      place,
      Effect.gen(function* () {
        if (anyway) yield* change(place, Tail.markMissed); // otherwise the page would be ignored
        for (let wanted = anyway; wanted || tailOf(place).missed; wanted = false) yield* readNewest(place);
      }),
    );

  /** Loads the missed items in the background, and retries until the service responds. */
  const catchUp = (place: K) => {
    const work = latest(place, untilAnswered(readMissed(place), failed));
    return run(work, 'Failed to read what is new');
  };

  return {
    catchUp,
    /** Loads the newest page, even if no items are marked as missed. */
    look: (place: K) => readMissed(place, true),
    /** Loads the page before the first item, or retries the newest page if none has arrived yet. */
    loadOlder: (place: K) =>
      Effect.gen(function* () {
        if (!canLoad(tailOf(place).pages)) return;
        yield* change(place, Tail.askOlder);
        const asked = tailOf(place);
        if (Tail.isFresh(asked)) return yield* catchUp(place);
        const page = yield* Effect.result(ask(place, asked.items[0]));
        if (Result.isFailure(page)) Logger.warn(failed, page.failure.message);
        yield* change(place, (tail) => Tail.joinOlder(tail, asked, page, order));
      }),
  };
};
