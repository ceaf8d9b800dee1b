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
  /** The page before an item, or the newest. Its newest item comes first. */
  readonly ask: (place: K, before: A | undefined) => Effect.Effect<readonly A[], RequestFailure>;
  /** What else changes with the newest page: it may have what nothing told of. */
  readonly found: (tail: T, asked: T, news: readonly A[]) => T;
  /** What is logged when a page does not come. */
  readonly failed: string;
  /** Starts what may take long, and ends it when nobody needs the lists any more. */
  readonly run: (work: Effect.Effect<void>, failed: string) => Effect.Effect<void>;
}

/** Brings the pages of lists that only grow: the newest when something is missing there, and older ones when asked. */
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
   * One page at a time: each of two that cross would be asked for too early to be the last, again and again. Of a place that
   * was left nothing may be held, also not that something was missed: whoever looks there reads it `anyway`.
   */
  const readMissed = (place: K, anyway = false) =>
    inTurn(
      place,
      Effect.gen(function* () {
        if (anyway) yield* change(place, Tail.markMissed); // what is found then joins the list
        for (let wanted = anyway; wanted || tailOf(place).missed; wanted = false) yield* readNewest(place);
      }),
    );

  /** Until it is answered. Does not wait for that. */
  const catchUp = (place: K) => {
    const work = latest(place, untilAnswered(readMissed(place), failed));
    return run(work, 'Failed to read what is new');
  };

  return {
    catchUp,
    /** Whether something was missed or not. */
    look: (place: K) => readMissed(place, true),
    /** What comes before the first item; also tries again to get any at all. */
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
