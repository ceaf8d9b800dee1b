import { Effect, Result } from '../effect';
import { makeKeyedLock } from './keyedLock';
import { Logger } from './Logger';
import { canLoadPage } from './Pages';
import * as RecentList from './RecentList';
import type { RequestFailure } from './RequestFailure';
import { retryUntilSettled } from './retryUntilSettled';
import { makeTakeLatest } from './takeLatest';

interface RecentListSource<K, A, T extends RecentList.RecentList<A>> {
  readonly order: RecentList.RecentListOrder<A>;
  readonly getList: (place: K) => T;
  readonly change: (place: K, by: (tail: T) => T) => Effect.Effect<unknown>;
  /** Requests the page before an item, or the newest page. The newest item comes first. */
  readonly requestPage: (place: K, before: A | undefined) => Effect.Effect<readonly A[], RequestFailure>;
  /** Updates other fields of the list when the newest page adds items: a pending message may be among them. */
  readonly applyNewItems: (tail: T, asked: T, news: readonly A[]) => T;
  /** The log message when a page fails to load. */
  readonly failureMessage: string;
  /** Starts background work that stops when the lists are no longer needed. */
  readonly run: (work: Effect.Effect<void>, failed: string) => Effect.Effect<void>;
}

/** Loads the pages of lists that only grow: the newest when items may be missing there, and older ones on request. */
export const makeRecentListLoader = <K, A, T extends RecentList.RecentList<A>>(tails: RecentListSource<K, A, T>) => {
  const { order, getList, change, requestPage, applyNewItems, failureMessage, run } = tails;
  const latest = makeTakeLatest<K>();
  const runInOrder = makeKeyedLock<K>();

  const requestNewest = (place: K, asked: T, read: readonly A[] = []): Effect.Effect<readonly A[], RequestFailure> =>
    Effect.flatMap(requestPage(place, read.at(-1)), (page) => {
      const newest = [...read, ...page];
      return page.length > 0 && RecentList.shouldLoadMore(asked, newest, order)
        ? requestNewest(place, asked, newest)
        : Effect.succeed(newest);
    });
  const loadNewest = (place: K): Effect.Effect<void, RequestFailure> =>
    Effect.suspend(() => {
      const asked = getList(place);
      return requestNewest(place, asked).pipe(
        Effect.tapError((failure) => change(place, (tail) => RecentList.markNewestFailed(tail, failure))),
        Effect.flatMap((newest) =>
          change(place, (tail) => {
            const news = newest.filter((item) => !tail.items.some((one) => order.compare(one, item) === 0));
            return RecentList.addNewest(applyNewItems(tail, asked, news), asked, newest, order);
          }),
        ),
      );
    });
  /**
   * Loads the newest pages until nothing is missing. Only one call runs at a time per list: parallel calls would each
   * mark items as missed during the requests of the other, and never finish. `force` loads even if nothing is marked
   * as missed: the state of a closed list may have been discarded.
   */
  const loadMissedPages = (place: K, force = false) =>
    runInOrder(
      place,
      Effect.gen(function* () {
        if (force) yield* change(place, RecentList.markMissed); // otherwise the page would be ignored
        for (let wanted = force; wanted || getList(place).missed; wanted = false) yield* loadNewest(place);
      }),
    );

  /** Loads the missed items in the background, and retries until the service responds. */
  const catchUp = (place: K) => {
    const work = latest(place, retryUntilSettled(loadMissedPages(place), failureMessage));
    return run(work, 'Failed to read what is new');
  };

  return {
    catchUp,
    /** Loads the newest page, even if no items are marked as missed. */
    refreshNewest: (place: K) => loadMissedPages(place, true),
    /** Loads the page before the first item, or retries the newest page if none has arrived yet. */
    loadOlder: (place: K) =>
      Effect.gen(function* () {
        if (!canLoadPage(getList(place).pages)) return;
        yield* change(place, RecentList.markOlderLoading);
        const asked = getList(place);
        if (RecentList.isAwaitingFirstPage(asked)) return yield* catchUp(place);
        const page = yield* Effect.result(requestPage(place, asked.items[0]));
        if (Result.isFailure(page)) Logger.warn(failureMessage, page.failure.message);
        yield* change(place, (tail) => RecentList.addOlderPage(tail, asked, page, order));
      }),
  };
};
