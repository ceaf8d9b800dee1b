import { Effect, Result } from '../effect';
import type { HttpProgress } from './HttpProgress';
import type { PagedQuery, PagedResult } from './PagedQuery';
import { upsert } from './SortedVector';
import type { SourceRef } from './SourceRef';

export type QueryPage<Q, A> = (query: PagedQuery<Q>) => Effect.Effect<PagedResult<A>, { readonly message: string }>;

interface Page<A> {
  readonly items: readonly A[];
  readonly last: boolean;
}
export interface PagingService<A> {
  /** The following page, or nothing while one is being fetched. A failed page is asked for again. */
  readonly nextPage: Effect.Effect<HttpProgress<Page<A>> | undefined>;
}

/** The pages of one query, one after the other. The first may have a size of its own. */
export const makePagingService = <Q, A>(
  ask: QueryPage<Q, A>,
  count: number,
  query: Q,
  firstCount = count,
): PagingService<A> => {
  let fetching = false;
  let exhausted = false;
  let next: string | undefined;
  const fetch = Effect.gen(function* () {
    if (exhausted) return { __tpe: 'Done', value: { items: [], last: true } } as const;
    const answer = yield* Effect.result(ask(next === undefined ? { query, count: firstCount } : { page: next, count }));
    if (Result.isFailure(answer)) {
      return { __tpe: 'Failed', message: `Failed Query: ${answer.failure.message}` } as const;
    }
    next = answer.success.next;
    exhausted = next === undefined;
    return { __tpe: 'Done', value: { items: answer.success.result, last: exhausted } } as const;
  });
  return {
    nextPage: Effect.suspend(() => {
      if (fetching) return Effect.succeed(undefined);
      fetching = true;
      return Effect.ensuring(
        fetch,
        Effect.sync(() => {
          fetching = false;
        }),
      );
    }),
  };
};

/** The pages of a query that have been fetched, as one list. */
export interface PagedList<Q, A> {
  readonly items: readonly A[];
  readonly query: Q;
  /** Why the last page could not be had. */
  readonly error?: string;
  readonly loading: boolean;
  /** The last page is there. */
  readonly complete: boolean;
}
export const emptyList = <Q>(query: Q): PagedList<Q, never> => ({ items: [], query, loading: false, complete: false });

export interface ItemOrder<A> {
  readonly compare: (a: A, b: A) => number;
  /** Tells what an item stands for, whatever else it holds. */
  readonly key: (item: A) => string;
}
interface Items<A> {
  readonly items: readonly A[];
}

/** Puts an item at its place, or moves it there. */
export const withItem = <A, L extends Items<A>>(list: L, item: A, { compare, key }: ItemOrder<A>): L => ({
  ...list,
  items: upsert({ items: list.items, compare, same: (a, b) => key(a) === key(b) }, item).items,
});
export const withoutItem = <A, L extends Items<A>>(list: L, gone: string, { key }: ItemOrder<A>): L =>
  list.items.some((item) => key(item) === gone)
    ? { ...list, items: list.items.filter((item) => key(item) !== gone) }
    : list;

// biome-ignore lint/suspicious/noExplicitAny: a list of anything
type AnyList = PagedList<any, any>;
type Item<L extends AnyList> = L['items'][number];

export interface QueryPagingOptions<L extends AnyList> extends ItemOrder<Item<L>> {
  /** Where the list is kept. Its owner may keep more beside it. */
  readonly list: SourceRef<L>;
  readonly ask: QueryPage<L['query'], Item<L>>;
  readonly count: number;
  /** Each page stands, turned round, before the one received earlier: for lists that end with the newest. */
  readonly reverse?: boolean;
}

/** Fills a list page by page while its query, pushes and edits change it. */
export interface QueryPagingService<L extends AnyList> {
  /** Does nothing while a page is being fetched, nor after the last one. */
  readonly nextPage: Effect.Effect<void>;
  /** Changes the query. The list stays as it is until the next page, which replaces it. */
  readonly query: (change: (query: L['query']) => L['query']) => Effect.Effect<void>;
  /** Fetches again what has been fetched, for when changes may have been missed. */
  readonly refresh: Effect.Effect<void>;
  /**
   * Changes the items. If a page is on its way, the change is repeated when it arrives, since the server may have
   * written the page before: so the change must come to the same when it is made twice.
   */
  readonly change: (step: (list: L) => L) => Effect.Effect<void>;
}

/** What could not be read again is not complete either. */
const failed = { loading: false, complete: false };
const withoutError = <L extends { readonly error?: string }>({ error: _, ...list }: L) => list as unknown as L;

export const makeQueryPagingService = <L extends AnyList>(options: QueryPagingOptions<L>): QueryPagingService<L> => {
  type A = Item<L>;
  const { list, ask, count, key, reverse } = options;
  /** The pages of the current query, once the first has been asked for. */
  let pages: PagingService<A> | undefined;
  let first = true;
  let changes: ((list: L) => L)[] = [];

  const start = ({ query, items }: L, again = false) => {
    pages = makePagingService(ask, count, query, again ? Math.max(count, items.length) : count);
    first = true;
    return pages;
  };
  const join = (items: readonly A[], received: readonly A[]) => {
    const page = reverse ? [...received].reverse() : received;
    if (first) return page;
    const keys = new Set(page.map(key)); // a push may have brought some of them before
    const others = items.filter((item) => !keys.has(key(item)));
    return reverse ? [...page, ...others] : [...others, ...page];
  };

  const fetch = (asked: PagingService<A>) => {
    /** Nothing of an earlier query belongs here any more. */
    const settle = (change: (held: L) => L) => list.update((held) => (asked === pages ? change(held) : held));
    return asked.nextPage.pipe(
      Effect.flatMap((progress) =>
        settle((held) => {
          if (progress?.__tpe === 'Failed') return { ...held, ...failed, error: progress.message };
          if (progress?.__tpe !== 'Done') return held;
          const items = join(held.items, progress.value.items);
          first = false;
          const joined = { ...withoutError(held), items, loading: false, complete: progress.value.last };
          return changes.reduce((changed: L, step) => step(changed), joined);
        }),
      ),
      Effect.onError(() => settle((held) => ({ ...held, ...failed }))),
    );
  };
  const load = (choose: (held: L) => PagingService<A> | undefined) =>
    Effect.flatMap(
      list.modify((held) => {
        const asked = choose(held);
        if (!asked) return [held, undefined];
        changes = [];
        return [{ ...held, loading: true }, asked];
      }),
      (asked) => (asked ? fetch(asked) : Effect.void),
    );

  return {
    nextPage: load((held) => (held.loading || held.complete ? undefined : (pages ?? start(held)))),
    refresh: load((held) => pages && start(held, true)),
    query: (change) =>
      list.update((held) => {
        pages = undefined;
        return { ...withoutError(held), query: change(held.query), loading: false, complete: false };
      }),
    change: (step) =>
      list.update((held) => {
        if (held.loading) changes.push(step);
        return step(held);
      }),
  };
};
