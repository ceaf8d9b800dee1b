import { Result } from '../effect';
import { type Changes, change } from './change';
import { completePages, failedPages, loadingPages, morePages, type PagesState, stateAfterPage } from './Pages';
import type { RequestFailure } from './RequestFailure';
import * as SortedVector from './SortedVector';

/** The newest part of a list that only grows. Push messages add newer items, and loading pages adds older items. */
export interface RecentList<A> {
  /** Oldest first. */
  readonly items: readonly A[];
  /** The loading state of the pages before the first item. */
  readonly pages: PagesState;
  /**
   * Set while newer items may be missing, such as after a lost connection. `after` is the last item before the gap, if
   * any. Each interruption sets a new object, so that the response to an earlier request does not clear this field.
   */
  readonly missed?: { readonly after?: A };
}
/** The initial state of a list, before its first page is requested. */
export const emptyRecentList: RecentList<never> = { items: [], pages: morePages };

export interface RecentListOrder<A> {
  /** Compares items by age. Returns 0 for two versions of the same item. */
  readonly compare: (a: A, b: A) => number;
  readonly pageSize: number;
}

/** Changes fields of a recent list, which may be part of a larger record, such as a chat. */
const changeList = <T extends RecentList<unknown>>(list: T, changes: Changes<RecentList<unknown>>): T =>
  change<RecentList<unknown>>(list, changes) as T;

/** Inserts items at their sorted positions. Replaces previous versions of the same items. */
const insertItems = <A>(items: readonly A[], newItems: readonly A[], { compare }: RecentListOrder<A>): readonly A[] =>
  newItems.reduce(SortedVector.insert<A>, { items, compare, same: () => true }).items;

/** Marks that newer items may be missing, for example because the app was disconnected. */
export const markMissed = <T extends RecentList<unknown>>(list: T): T => {
  const after = list.missed ? list.missed.after : list.items.at(-1);
  return changeList(list, { missed: after ? { after } : {} });
};

export const addPushedItem = <A, T extends RecentList<A>>(list: T, item: A, order: RecentListOrder<A>): T =>
  changeList(list, { items: insertItems(list.items, [item], order) });

/** Drops all but the newest `count` items. */
export const keepNewest = <T extends RecentList<unknown>>(list: T, count: number): T =>
  list.items.length > count ? changeList(list, { items: list.items.slice(-count), pages: morePages }) : list;

/** Whether the list is still waiting for its first page. */
export const isAwaitingFirstPage = ({ missed }: RecentList<unknown>): boolean =>
  missed !== undefined && missed.after === undefined;

const haveSameFirstItem = <A>([a]: readonly A[], [b]: readonly A[], { compare }: RecentListOrder<A>) =>
  a !== undefined && b !== undefined && compare(a, b) === 0;

/** Whether `newest` is known to include the very first item, because its last page is not full. */
const reachesStart = (newest: readonly unknown[], { pageSize }: RecentListOrder<never>) =>
  newest.length === 0 || newest.length % pageSize > 0;

/** Whether items may be missing between the items already in the list and the newly fetched ones. */
const leavesGap = <A>({ missed }: RecentList<A>, newest: readonly A[], { compare }: RecentListOrder<A>) => {
  const first = newest.at(-1);
  return first !== undefined && (missed?.after === undefined || compare(missed.after, first) < 0);
};

/** Whether the user may have scrolled back, because several pages or the whole list are loaded. */
const mayHaveScrolledBack = ({ items, pages }: RecentList<unknown>, { pageSize }: RecentListOrder<never>) =>
  items.length > pageSize || pages.__tpe === 'Complete';

/**
 * Whether to load one more page to close the gap before the newest items. If a gap remained, the older items would be
 * dropped, and a user who has scrolled back would lose their position. The limit is five pages.
 */
export const shouldLoadMore = <A>(list: RecentList<A>, newest: readonly A[], order: RecentListOrder<A>): boolean =>
  mayHaveScrolledBack(list, order) &&
  newest.length < 5 * order.pageSize &&
  !reachesStart(newest, order) &&
  leavesGap(list, newest, order);

/**
 * Adds the newest items to a list that may have changed since the request. If there is a gap before the newest items,
 * drops all items before the gap. They are loaded again when the user scrolls back.
 */
export const addNewest = <A, T extends RecentList<A>>(
  list: T,
  listAtRequest: T,
  newest: readonly A[],
  order: RecentListOrder<A>,
): T => {
  const { missed, items, pages } = list;
  if (!missed) return list; // another response has already brought the missing items
  const [last, first] = [newest[0], newest.at(-1)];
  const hasGap = leavesGap(list, newest, order);
  const joined = insertItems(hasGap ? items.filter((item) => order.compare(first!, item) <= 0) : items, newest, order);
  return changeList(list, {
    items: joined,
    pages: reachesStart(newest, order)
      ? completePages
      : !hasGap && haveSameFirstItem(items, joined, order)
        ? pages
        : morePages,
    missed: missed === listAtRequest.missed ? undefined : last ? { after: last } : missed,
  });
};
export const markNewestFailed = <T extends RecentList<unknown>>(list: T, failure: RequestFailure): T =>
  isAwaitingFirstPage(list) && list.pages.__tpe === 'Loading'
    ? changeList(list, { pages: failedPages(failure) })
    : list;

/** Marks the next older page as loading. An empty list waits for its newest page instead. */
export const markOlderLoading = <T extends RecentList<unknown>>(list: T): T =>
  changeList(list, { pages: loadingPages, missed: list.items.length === 0 ? {} : list.missed });

/** Adds an older page. Ignores the page if the list's first item has changed since the request. */
export const addOlderPage = <A, T extends RecentList<A>>(
  list: T,
  listAtRequest: T,
  page: Result.Result<readonly A[], RequestFailure>,
  order: RecentListOrder<A>,
): T => {
  if (!haveSameFirstItem(list.items, listAtRequest.items, order)) return list;
  if (Result.isFailure(page)) return changeList(list, { pages: failedPages(page.failure) });
  return changeList(list, {
    items: insertItems(list.items, page.success, order),
    pages: stateAfterPage(page.success, order.pageSize),
  });
};
