import { Result } from '../effect';
import { type Changes, change } from './change';
import { afterPage, complete, failed, loading, more, type Pages } from './Pages';
import type { RequestFailure } from './RequestFailure';
import * as SortedVector from './SortedVector';

/** The newest part of a list that only grows. Pushes add what is newer, and pages what is older. */
export interface Tail<A> {
  /** The oldest first. */
  readonly items: readonly A[];
  /** Of what is older than the first. */
  readonly pages: Pages;
  /** While some may be missing: all, or those after one. Another object means that more may be. */
  readonly missed?: { readonly after?: A };
}
/** Nobody has asked for anything yet. */
export const emptyTail: Tail<never> = { items: [], pages: more };

export interface TailOrder<A> {
  /** By age. Two versions of one item are of the same. */
  readonly compare: (a: A, b: A) => number;
  readonly pageSize: number;
}

/** Whatever else is held beside it stays. */
const set = <T extends Tail<unknown>>(tail: T, changes: Changes<Tail<unknown>>): T =>
  change<Tail<unknown>>(tail, changes) as T;

/** In order and each once, however they arrive. */
const merge = <A>(items: readonly A[], news: readonly A[], { compare }: TailOrder<A>): readonly A[] =>
  news.reduce(SortedVector.insert<A>, { items, compare, same: () => true }).items;

/** Nothing was pushed for a while. */
export const markMissed = <T extends Tail<unknown>>(tail: T): T => {
  const after = tail.missed ? tail.missed.after : tail.items.at(-1);
  return set(tail, { missed: after ? { after } : {} });
};

export const push = <A, T extends Tail<A>>(tail: T, item: A, order: TailOrder<A>): T =>
  set(tail, { items: merge(tail.items, [item], order) });

/** Only the newest stay. */
export const shorten = <T extends Tail<unknown>>(tail: T, count: number): T =>
  tail.items.length > count ? set(tail, { items: tail.items.slice(-count), pages: more }) : tail;

/** The first page is to come. */
export const isFresh = ({ missed }: Tail<unknown>): boolean => missed !== undefined && missed.after === undefined;

const beginAlike = <A>([a]: readonly A[], [b]: readonly A[], { compare }: TailOrder<A>) =>
  a !== undefined && b !== undefined && compare(a, b) === 0;

/** A page that is not full is the last one. Several may have been read at once. */
const areLast = (newest: readonly unknown[], { pageSize }: TailOrder<never>) =>
  newest.length === 0 || newest.length % pageSize > 0;

/** Whether some may be missing between the newest items and those that are certain. */
const leavesGap = <A>({ missed }: Tail<A>, newest: readonly A[], { compare }: TailOrder<A>) => {
  const first = newest.at(-1);
  return first !== undefined && (missed?.after === undefined || compare(missed.after, first) < 0);
};

/** Whether there is more than the newest page: then somebody may have read back, and has a place to lose. */
const isReadBack = ({ items, pages }: Tail<unknown>, { pageSize }: TailOrder<never>) =>
  items.length > pageSize || pages.__tpe === 'Complete';

/** Whether the page before the newest items is read with them. After a very long silence that would take too long. */
export const wantsMore = <A>(tail: Tail<A>, newest: readonly A[], order: TailOrder<A>): boolean =>
  isReadBack(tail, order) &&
  newest.length < 5 * order.pageSize &&
  !areLast(newest, order) &&
  leavesGap(tail, newest, order);

/** The newest items, as they were when they were asked for. If they leave a gap, what is older goes: pages bring it again. */
export const joinNewest = <A, T extends Tail<A>>(tail: T, asked: T, newest: readonly A[], order: TailOrder<A>): T => {
  const { missed, items, pages } = tail;
  if (!missed) return tail; // another answer was quicker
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

/** What comes before the first item is asked for, or the first page. */
export const askOlder = <T extends Tail<unknown>>(tail: T): T =>
  set(tail, { pages: loading, missed: tail.items.length === 0 ? {} : tail.missed });

/** The list may begin elsewhere by now: then the page fits nowhere. */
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
