import { Effect } from '../effect';
import { change, keepSame } from './change';
import { makeLatestOnly } from './latestOnly';
import type { PagedQuery, PagedResult } from './PagedQuery';
import { canLoad, complete, failed, loading, more, type Pages } from './Pages';
import { isRefusal, type RequestFailure } from './RequestFailure';
import { upsert } from './SortedVector';
import type { SourceRef } from './SourceRef';
import { same } from './same';

type QueryPage<Q, A> = (query: PagedQuery<Q>) => Effect.Effect<PagedResult<A>, RequestFailure>;

interface Page<A> {
  readonly items: readonly A[];
  readonly last: boolean;
}
interface PagingService<A> {
  /** The following page, or nothing while one is being fetched. A failed page is asked for again. */
  readonly nextPage: (count: number) => Effect.Effect<Page<A> | undefined, RequestFailure>;
}

/** The pages of one query, one after the other. */
export const makePagingService = <Q, A>(ask: QueryPage<Q, A>, query: Q): PagingService<A> => {
  let fetching = false;
  let exhausted = false;
  let next: string | undefined;
  const fetch = (count: number) =>
    Effect.gen(function* () {
      if (exhausted) return { items: [], last: true };
      const asked = ask(next === undefined ? { query, count } : { page: next, count });
      const page = yield* Effect.mapError(asked, ({ reason, message }) => ({
        reason,
        message: `Failed Query: ${message}`,
      }));
      next = page.next;
      exhausted = next === undefined;
      return { items: page.result, last: exhausted };
    });
  return {
    nextPage: (count) =>
      Effect.suspend(() => {
        if (fetching) return Effect.succeed(undefined);
        fetching = true;
        return Effect.ensuring(
          fetch(count),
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
  /** What the items answer: the query before, until its own first page is there. */
  readonly answers?: Q;
  readonly pages: Pages;
  /** How far the pages have come: their last item, as it was then. */
  readonly end?: A;
  /** What has changed while a page was on its way. */
  readonly meanwhile?: readonly ((list: never) => unknown)[];
}
export const emptyList = <Q>(query: Q): PagedList<Q, never> => ({ items: [], query, pages: more });

export interface ItemOrder<A> {
  readonly compare: (a: A, b: A) => number;
  /** Tells what an item stands for, whatever else it holds. */
  readonly key: (item: A) => string;
  /** Each page stands, turned round, before the one received earlier: for lists that end with the newest. */
  readonly reverse?: boolean;
}
interface Items<A> {
  readonly items: readonly A[];
}

/** Whether the items were found for something else. */
export const isOutdated = <Q>({ query, answers }: PagedList<Q, unknown>): boolean =>
  answers !== undefined && !same(query, answers);

/** Puts an item at its place, or moves it there. */
export const withItem = <A, L extends Items<A>>(list: L, item: A, { compare, key }: ItemOrder<A>): L => ({
  ...list,
  items: upsert({ items: list.items, compare, same: (a, b) => key(a) === key(b) }, item).items,
});
export const withoutItem = <A, L extends Items<A>>(list: L, gone: string, { key }: ItemOrder<A>): L =>
  list.items.some((item) => key(item) === gone)
    ? { ...list, items: list.items.filter((item) => key(item) !== gone) }
    : list;

/** Whether an item would stand among the pages that are there. If not, it will come with its own. */
export const isReached = <A>({ pages, end }: PagedList<unknown, A>, item: A, { compare, reverse }: ItemOrder<A>) =>
  pages.__tpe === 'Complete' || (end !== undefined && (reverse ? compare(end, item) : compare(item, end)) <= 0);

// biome-ignore lint/suspicious/noExplicitAny: a list of anything
type AnyList = PagedList<any, any>;
type Item<L extends AnyList> = L['items'][number];

/**
 * Changes the items. If a page is on its way, the change is repeated when it arrives, since the server may have written
 * the page before: so the change must come to the same when it is made twice.
 */
export const changeItems = <L extends AnyList>(list: L, step: (list: L) => L): L => {
  const { pages, meanwhile = [] } = list;
  const changed = step(list);
  return pages.__tpe === 'Loading' ? { ...changed, meanwhile: [...meanwhile, step] } : changed;
};

interface QueryPagingOptions<L extends AnyList> extends ItemOrder<Item<L>> {
  /** Where the list is kept. Its owner may keep more beside it. */
  readonly list: SourceRef<L>;
  readonly ask: QueryPage<L['query'], Item<L>>;
  readonly count: number;
  /** As many at most are asked for at once when a list is read again. */
  readonly countAgain?: number;
}

/** Fills a list page by page while its query, pushes and edits change it. */
interface QueryPagingService<L extends AnyList> {
  /** Does nothing while a page is being fetched, nor after the last one. */
  readonly nextPage: Effect.Effect<void>;
  /** Begins anew, perhaps with another query. The list stays as it is until the next page, which replaces it. */
  readonly query: (change: (query: L['query']) => L['query']) => Effect.Effect<void>;
  /**
   * Fetches the first page, or again all that has been fetched. Fails with what `pages` tells then, and so not for a list
   * that was closed meanwhile.
   */
  readonly read: Effect.Effect<void, RequestFailure>;
  /** The same for a list that has been fetched: changes may have been missed. */
  readonly refresh: Effect.Effect<void, RequestFailure>;
  readonly changeItems: (step: (list: L) => L) => Effect.Effect<void>;
}

export const makeQueryPagingService = <L extends AnyList>(options: QueryPagingOptions<L>): QueryPagingService<L> => {
  type A = Item<L>;
  const { list, ask, count, countAgain = count, compare, key, reverse } = options;
  /** Brings the pages of the current query, once the first has been asked for. */
  let current: PagingService<A> | undefined;
  /** None of them is there yet. */
  let first = true;
  /** On a slow line, requests for what nobody searches for any more would hold up the newest. */
  const latest = makeLatestOnly<'page'>();

  const start = ({ query }: L) => {
    first = true;
    current = makePagingService(ask, query);
    return current;
  };
  /** A list that ends with the newest is turned before it takes pages, and back after it. */
  const turn = (items: readonly A[]) => (reverse ? [...items].reverse() : items);
  const order = { compare: reverse ? (a: A, b: A) => compare(b, a) : compare, key };
  const join = (items: readonly A[], page: readonly A[]) => {
    const keys = new Set(page.map(key)); // a push may have brought some of them before
    const others = items.filter((item) => !keys.has(key(item)));
    // Items that were moved beyond the earlier pages are the last there, and stand among these or beyond them too.
    let end = others.length;
    while (end > 0 && page[0] !== undefined && order.compare(page[0], others[end - 1]!) < 0) end--;
    const joined: Items<A> = { items: [...others.slice(0, end), ...page] };
    return others.slice(end).reduce((list, item) => withItem(list, item, order), joined).items;
  };

  const fetch = (asked: PagingService<A>, loaded: number) => {
    /** Nothing of an earlier query belongs here any more. */
    const settle = (change: (paged: L) => L) => list.update((paged) => (asked === current ? change(paged) : paged));
    /** One page, or as many of them as hold what was loaded: all in one would be too much for a slow line. */
    const pages = Effect.gen(function* () {
      const pages: Page<A>[] = [];
      let missing = loaded;
      do {
        const page = yield* asked.nextPage(Math.max(count, Math.min(missing, countAgain)));
        if (!page) break;
        pages.push(page);
        missing = page.last ? 0 : missing - page.items.length;
      } while (missing > 0 && asked === current);
      return pages;
    });
    const take = (pages: readonly Page<A>[]) =>
      settle((paged) => {
        const received = pages.map((page) => page.items);
        const items = turn(received.reduce(join, first ? [] : turn(paged.items)));
        const end = received.flat().at(-1) ?? (first ? undefined : paged.end);
        first = false;
        const joined = change<AnyList>(paged, {
          items: keepSame(paged.items, items, key),
          answers: paged.query,
          pages: pages.at(-1)?.last ? complete : more,
          end,
          meanwhile: undefined,
        }) as L;
        return (paged.meanwhile ?? []).reduce((changed, step) => step(changed as never) as L, joined);
      });
    return pages.pipe(
      Effect.flatMap(take),
      Effect.catch((failure) =>
        settle((paged) => ({ ...paged, ...(isOutdated(paged) && { items: [] }), pages: failed(failure) })),
      ),
      Effect.onError(() => settle((paged) => ({ ...paged, pages: more }))),
    );
  };
  const load = (choose: (paged: L) => PagingService<A> | undefined) =>
    Effect.flatten(
      list.modify((paged) => {
        const isAgain = current !== undefined;
        const asked = choose(paged);
        if (!asked) return [paged, Effect.void];
        const loaded = isAgain && first && !isOutdated(paged) ? paged.items.length : 0;
        const page = latest('page', fetch(asked, loaded));
        return [change<AnyList>(paged, { pages: loading, meanwhile: undefined }) as L, page];
      }),
    );
  const read = Effect.andThen(
    load(start),
    Effect.suspend(() => {
      const { pages } = list.now();
      return pages.__tpe === 'Failed' ? Effect.fail(pages.failure) : Effect.void;
    }),
  );

  /** The service may have forgotten a page that it told of long ago. Then all is read again. */
  const isForgotten = ({ pages }: L) => pages.__tpe === 'Failed' && isRefusal(pages.failure);

  return {
    nextPage: load((paged) => {
      if (!canLoad(paged.pages)) return undefined;
      return first || isForgotten(paged) ? start(paged) : current;
    }),
    read,
    refresh: Effect.suspend(() => (current ? read : Effect.void)),
    query: (change) =>
      list.update((paged) => {
        first = true;
        current = undefined;
        return { ...paged, query: change(paged.query), pages: more };
      }),
    changeItems: (step) => list.update((paged) => changeItems(paged, step)),
  };
};
