import { Result } from '../effect';
import { type Changes, change } from './change';
import { completePages, failedPages, loadingPages, morePages, type PagesState, stateAfterPage } from './Pages';
import type { RequestFailure } from './RequestFailure';
import * as SortedVector from './SortedVector';

/** The newest part of a list that only grows. Push messages add newer items, and pages add older ones. */
export interface RecentList<A> {
  /** Oldest first. */
  readonly items: readonly A[];
  /** The loading state of the pages before the first item. */
  readonly pages: PagesState;
  /**
   * Set while newer items may be missing: those after `after`, or all of them without it. Each interruption sets a new
   * object, which shows that a request already running may not cover it.
   */
  readonly missed?: { readonly after?: A };
}
/** A list of which nothing has been requested yet. */
export const emptyRecentList: RecentList<never> = { items: [], pages: morePages };

export interface RecentListOrder<A> {
  /** Compares items by age. Returns 0 for two versions of one item. */
  readonly compare: (a: A, b: A) => number;
  readonly pageSize: number;
}

/** Changes fields of a tail that may be part of a larger record, such as a chat. */
const changeTail = <T extends RecentList<unknown>>(tail: T, changes: Changes<RecentList<unknown>>): T =>
  change<RecentList<unknown>>(tail, changes) as T;

/** Inserts items in order. Each replaces another version of the same item. */
const insertItems = <A>(items: readonly A[], news: readonly A[], { compare }: RecentListOrder<A>): readonly A[] =>
  news.reduce(SortedVector.insert<A>, { items, compare, same: () => true }).items;

/** Marks newer items as possibly missing, after a time without push messages. */
export const markMissed = <T extends RecentList<unknown>>(tail: T): T => {
  const after = tail.missed ? tail.missed.after : tail.items.at(-1);
  return changeTail(tail, { missed: after ? { after } : {} });
};

export const addPushed = <A, T extends RecentList<A>>(tail: T, item: A, order: RecentListOrder<A>): T =>
  changeTail(tail, { items: insertItems(tail.items, [item], order) });

/** Drops all but the newest `count` items. */
export const keepNewest = <T extends RecentList<unknown>>(tail: T, count: number): T =>
  tail.items.length > count ? changeTail(tail, { items: tail.items.slice(-count), pages: morePages }) : tail;

/** Whether the list still waits for its first page. */
export const isAwaitingFirstPage = ({ missed }: RecentList<unknown>): boolean =>
  missed !== undefined && missed.after === undefined;

const haveSameFirstItem = <A>([a]: readonly A[], [b]: readonly A[], { compare }: RecentListOrder<A>) =>
  a !== undefined && b !== undefined && compare(a, b) === 0;

/** Whether these newest items reach back to the start of the list, since their last page is not full. */
const reachesStart = (newest: readonly unknown[], { pageSize }: RecentListOrder<never>) =>
  newest.length === 0 || newest.length % pageSize > 0;

/** Whether items may be missing between these newest items and those known before. */
const leavesGap = <A>({ missed }: RecentList<A>, newest: readonly A[], { compare }: RecentListOrder<A>) => {
  const first = newest.at(-1);
  return first !== undefined && (missed?.after === undefined || compare(missed.after, first) < 0);
};

/** Whether older pages have been loaded. The user may have scrolled back, and should not lose the position. */
const hasOlderPages = ({ items, pages }: RecentList<unknown>, { pageSize }: RecentListOrder<never>) =>
  items.length > pageSize || pages.__tpe === 'Complete';

/** Whether to close the gap before the newest items by loading one more page. Five pages are the limit. */
export const shouldLoadMore = <A>(tail: RecentList<A>, newest: readonly A[], order: RecentListOrder<A>): boolean =>
  hasOlderPages(tail, order) &&
  newest.length < 5 * order.pageSize &&
  !reachesStart(newest, order) &&
  leavesGap(tail, newest, order);

/**
 * Adds the newest items. `tailAtRequest` is the list from when they were requested. If a gap remains, older items are dropped,
 * and pages load them again.
 */
export const addNewest = <A, T extends RecentList<A>>(
  tail: T,
  tailAtRequest: T,
  newest: readonly A[],
  order: RecentListOrder<A>,
): T => {
  const { missed, items, pages } = tail;
  if (!missed) return tail; // another response has already brought the missing items
  const [last, first] = [newest[0], newest.at(-1)];
  const hasGap = leavesGap(tail, newest, order);
  const joined = insertItems(hasGap ? items.filter((item) => order.compare(first!, item) <= 0) : items, newest, order);
  return changeTail(tail, {
    items: joined,
    pages: reachesStart(newest, order)
      ? completePages
      : !hasGap && haveSameFirstItem(items, joined, order)
        ? pages
        : morePages,
    missed: missed === tailAtRequest.missed ? undefined : last ? { after: last } : missed,
  });
};
export const markNewestFailed = <T extends RecentList<unknown>>(tail: T, failure: RequestFailure): T =>
  isAwaitingFirstPage(tail) && tail.pages.__tpe === 'Loading'
    ? changeTail(tail, { pages: failedPages(failure) })
    : tail;

/** Marks the page before the first item as loading, or the first page if there are no items. */
export const markOlderLoading = <T extends RecentList<unknown>>(tail: T): T =>
  changeTail(tail, { pages: loadingPages, missed: tail.items.length === 0 ? {} : tail.missed });

/** Adds an older page. Ignores it if the list has got another first item since the request. */
export const addOlderPage = <A, T extends RecentList<A>>(
  tail: T,
  tailAtRequest: T,
  page: Result.Result<readonly A[], RequestFailure>,
  order: RecentListOrder<A>,
): T => {
  if (!haveSameFirstItem(tail.items, tailAtRequest.items, order)) return tail;
  if (Result.isFailure(page)) return changeTail(tail, { pages: failedPages(page.failure) });
  return changeTail(tail, {
    items: insertItems(tail.items, page.success, order),
    pages: stateAfterPage(page.success, order.pageSize),
  });
};
