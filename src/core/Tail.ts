import { Result } from '../effect';
import { type Changes, change } from './change';
import { afterPage, complete, failed, loading, more, type Pages } from './Pages';
import type { RequestFailure } from './RequestFailure';
import * as SortedVector from './SortedVector';

/** The newest part of a list that only grows. Push messages add newer items, and pages add older ones. */
export interface Tail<A> {
  /** Oldest first. */
  readonly items: readonly A[];
  /** The loading state of the pages before the first item. */
  readonly pages: Pages;
  /**
   * Set while newer items may be missing: those after `after`, or all of them without it. Each interruption sets a new
   * object, which shows that a request already running may not cover it.
   */
  readonly missed?: { readonly after?: A };
}
/** A list of which nothing has been requested yet. */
export const emptyTail: Tail<never> = { items: [], pages: more };

export interface TailOrder<A> {
  /** Compares items by age. Returns 0 for two versions of one item. */
  readonly compare: (a: A, b: A) => number;
  readonly pageSize: number;
}

/** Changes fields of a tail that may be part of a larger record, such as a chat. */
const set = <T extends Tail<unknown>>(tail: T, changes: Changes<Tail<unknown>>): T =>
  change<Tail<unknown>>(tail, changes) as T;

/** Inserts items in order. Each replaces another version of the same item. */
const merge = <A>(items: readonly A[], news: readonly A[], { compare }: TailOrder<A>): readonly A[] =>
  news.reduce(SortedVector.insert<A>, { items, compare, same: () => true }).items;

/** Marks newer items as possibly missing, after a time without push messages. */
export const markMissed = <T extends Tail<unknown>>(tail: T): T => {
  const after = tail.missed ? tail.missed.after : tail.items.at(-1);
  return set(tail, { missed: after ? { after } : {} });
};

export const push = <A, T extends Tail<A>>(tail: T, item: A, order: TailOrder<A>): T =>
  set(tail, { items: merge(tail.items, [item], order) });

/** Drops all but the newest `count` items. */
export const shorten = <T extends Tail<unknown>>(tail: T, count: number): T =>
  tail.items.length > count ? set(tail, { items: tail.items.slice(-count), pages: more }) : tail;

/** Whether the list still waits for its first page. */
export const isFresh = ({ missed }: Tail<unknown>): boolean => missed !== undefined && missed.after === undefined;

const beginAlike = <A>([a]: readonly A[], [b]: readonly A[], { compare }: TailOrder<A>) =>
  a !== undefined && b !== undefined && compare(a, b) === 0;

/** Whether these newest items reach back to the start of the list, since their last page is not full. */
const areLast = (newest: readonly unknown[], { pageSize }: TailOrder<never>) =>
  newest.length === 0 || newest.length % pageSize > 0;

/** Whether items may be missing between these newest items and those known before. */
const leavesGap = <A>({ missed }: Tail<A>, newest: readonly A[], { compare }: TailOrder<A>) => {
  const first = newest.at(-1);
  return first !== undefined && (missed?.after === undefined || compare(missed.after, first) < 0);
};

/** Whether older pages have been loaded. The user may have scrolled back, and should not lose the position. */
const isReadBack = ({ items, pages }: Tail<unknown>, { pageSize }: TailOrder<never>) =>
  items.length > pageSize || pages.__tpe === 'Complete';

/** Whether to close the gap before the newest items by loading one more page. Five pages are the limit. */
export const wantsMore = <A>(tail: Tail<A>, newest: readonly A[], order: TailOrder<A>): boolean =>
  isReadBack(tail, order) &&
  newest.length < 5 * order.pageSize &&
  !areLast(newest, order) &&
  leavesGap(tail, newest, order);

/**
 * Adds the newest items. `asked` is the list from when they were requested. If a gap remains, older items are dropped,
 * and pages load them again.
 */
export const joinNewest = <A, T extends Tail<A>>(tail: T, asked: T, newest: readonly A[], order: TailOrder<A>): T => {
  const { missed, items, pages } = tail;
  if (!missed) return tail; // another response has already brought the missing items
  const [last, first] = [newest[0], newest.at(-1)];
  const hasGap = leavesGap(tail, newest, order);
  const joined = merge(hasGap ? items.filter((item) => order.compare(first!, item) <= 0) : items, newest, order);
  return set(tail, {
    items: joined,
    pages: areLast(newest, order) ? complete : !hasGap && beginAlike(items, joined, order) ? pages : more,
    missed: missed === asked.missed ? undefined : last ? { after: last } : missed,
  });
};
export const failNewest = <T extends Tail<unknown>>(tail: T, failure: RequestFailure): T =>
  isFresh(tail) && tail.pages.__tpe === 'Loading' ? set(tail, { pages: failed(failure) }) : tail;

/** Marks the page before the first item as loading, or the first page if there are no items. */
export const askOlder = <T extends Tail<unknown>>(tail: T): T =>
  set(tail, { pages: loading, missed: tail.items.length === 0 ? {} : tail.missed });

/** Adds an older page. Ignores it if the list has got another first item since the request. */
export const joinOlder = <A, T extends Tail<A>>(
  tail: T,
  asked: T,
  page: Result.Result<readonly A[], RequestFailure>,
  order: TailOrder<A>,
): T => {
  if (!beginAlike(tail.items, asked.items, order)) return tail;
  if (Result.isFailure(page)) return set(tail, { pages: failed(page.failure) });
  return set(tail, { items: merge(tail.items, page.success, order), pages: afterPage(page.success, order.pageSize) });
};
