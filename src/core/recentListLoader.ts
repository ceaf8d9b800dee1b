import { Effect, Result } from '../effect';
import { makeKeyedLock } from './keyedLock';
import { Logger } from './Logger';
import { canLoadPage } from './Pages';
import * as RecentList from './RecentList';
import { orIfNotFound, type RequestFailure } from './RequestFailure';
import { retryUntilSettled } from './retryUntilSettled';
import { makeTakeLatest } from './takeLatest';

interface RecentListOptions<K, A, T extends RecentList.RecentList<A>> {
  readonly order: RecentList.RecentListOrder<A>;
  readonly getList: (key: K) => T;
  readonly change: (key: K, by: (list: T) => T) => Effect.Effect<unknown>;
  /** Requests the page before an item, or the newest page. The newest item comes first. */
  readonly requestPage: (key: K, before: A | undefined) => Effect.Effect<readonly A[], RequestFailure>;
  /** Updates the list's other fields for new items. For example, hides a pending message that has arrived. */
  readonly applyNewItems: (list: T, listAtRequest: T, newItems: readonly A[]) => T;
  /** The log message when a page fails to load. */
  readonly failureMessage: string;
  /** Starts background work that stops when the lists are no longer needed. */
  readonly run: (work: Effect.Effect<void>, failed: string) => Effect.Effect<void>;
}

/** Loads lists that only grow, such as chats: the newest pages after an interruption, and older pages on request. */
export const makeRecentListLoader = <K, A, T extends RecentList.RecentList<A>>(options: RecentListOptions<K, A, T>) => {
  const { order, getList, change, requestPage, applyNewItems, failureMessage, run } = options;
  const latest = makeTakeLatest<K>();
  const runInOrder = makeKeyedLock<K>();

  const requestNewest = (
    key: K,
    listAtRequest: T,
    received: readonly A[] = [],
  ): Effect.Effect<readonly A[], RequestFailure> => {
    const request = requestPage(key, received.at(-1));
    return Effect.flatMap(listAtRequest.items.length > 0 ? request : orIfNotFound(request, []), (page) => {
      const newest = [...received, ...page];
      return page.length > 0 && RecentList.shouldLoadMore(listAtRequest, newest, order)
        ? requestNewest(key, listAtRequest, newest)
        : Effect.succeed(newest);
    });
  };
  const loadNewest = (key: K): Effect.Effect<void, RequestFailure> =>
    Effect.suspend(() => {
      const listAtRequest = getList(key);
      return requestNewest(key, listAtRequest).pipe(
        Effect.tapError((failure) => change(key, (list) => RecentList.markNewestFailed(list, failure))),
        Effect.flatMap((newest) =>
          change(key, (list) => {
            const newItems = newest.filter((item) => !list.items.some((one) => order.compare(one, item) === 0));
            return RecentList.addNewest(applyNewItems(list, listAtRequest, newItems), listAtRequest, newest, order);
          }),
        ),
      );
    });
  /**
   * Loads the newest pages until no items are missing. Calls for the same list run one at a time: parallel calls would
   * overwrite each other's `missed` and never finish. `force` loads at least once, even if the list is closed and does
   * not keep `missed`.
   */
  const loadMissedPages = (key: K, force = false) =>
    runInOrder(
      key,
      Effect.gen(function* () {
        if (force) yield* change(key, RecentList.markMissed); // `addNewest` ignores pages if `missed` is not set
        for (let shouldLoad = force; shouldLoad || getList(key).missed; shouldLoad = false) yield* loadNewest(key);
      }),
    );

  /** Loads missed items in the background. Retries until the items are loaded or the service refuses. */
  const catchUp = (key: K) => {
    const work = latest(key, retryUntilSettled(loadMissedPages(key), failureMessage));
    return run(work, 'Failed to load missed items');
  };

  return {
    catchUp,
    /** Loads the newest page even if no items are marked as missed. Continues in the background if interrupted. */
    refreshNewest: (key: K) => Effect.onInterrupt(loadMissedPages(key, true), () => catchUp(key)),
    /** Loads the page before the first item, or the newest page if no page has arrived yet. */
    loadOlder: (key: K) =>
      Effect.gen(function* () {
        if (!canLoadPage(getList(key).pages)) return;
        yield* change(key, RecentList.markOlderLoading);
        const listAtRequest = getList(key);
        if (RecentList.isAwaitingFirstPage(listAtRequest)) return yield* catchUp(key);
        const page = yield* Effect.result(requestPage(key, listAtRequest.items[0]));
        if (Result.isFailure(page)) Logger.warn(failureMessage, page.failure.message);
        yield* change(key, (list) => RecentList.addOlderPage(list, listAtRequest, page, order));
      }),
  };
};
