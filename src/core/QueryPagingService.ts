import { Effect } from '../effect';
import { change, reuseEqualItems } from './change';
import { isDeepEqual } from './isDeepEqual';
import type { PagedQuery, PagedResult } from './PagedQuery';
import { canLoadPage, completePages, failedPages, loadingPages, morePages, type PagesState } from './Pages';
import { isRefusal, orIfNotFound, type RequestFailure } from './RequestFailure';
import { upsert } from './SortedVector';
import type { SourceRef } from './SourceRef';
import { makeTakeLatest } from './takeLatest';

type RequestPage<Q, A> = (query: PagedQuery<Q>) => Effect.Effect<PagedResult<A>, RequestFailure>;

interface Page<A> {
  readonly items: readonly A[];
  readonly isLast: boolean;
}
interface PagingService<A> {
  /** Fetches the next page, or retries a failed page. Returns undefined while another page is being fetched. */
  readonly nextPage: (count: number) => Effect.Effect<Page<A> | undefined, RequestFailure>;
}

/** Fetches the pages of one query in order. */
export const makePagingService = <Q, A>(requestPage: RequestPage<Q, A>, query: Q): PagingService<A> => {
  let fetching = false;
  let exhausted = false;
  let next: string | undefined;
  const fetch = (count: number) =>
    Effect.gen(function* () {
      if (exhausted) return { items: [], isLast: true };
      const request = requestPage(next === undefined ? { query, count } : { page: next, count });
      const page = yield* Effect.mapError(request, ({ reason, message }) => ({
        reason,
        message: `Failed Query: ${message}`,
      }));
      next = page.next;
      exhausted = next === undefined;
      return { items: page.result, isLast: exhausted };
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

/** The fetched pages of a query as one list. */
export interface PagedList<Q, A> {
  readonly items: readonly A[];
  readonly query: Q;
  /** The query that returned the items. Still the old query until the first page of a new query arrives. */
  readonly itemsQuery?: Q;
  readonly pages: PagesState;
  /** The last item of the last page, as originally fetched. Marks how far the list has been loaded. */
  readonly lastFetchedItem?: A;
  /** Changes made while a page is loading. They are applied again when the page arrives. */
  readonly changesWhileLoading?: readonly ((list: never) => unknown)[];
}
export const emptyList = <Q>(query: Q): PagedList<Q, never> => ({ items: [], query, pages: morePages });

export interface ItemOrder<A> {
  readonly compare: (a: A, b: A) => number;
  /** Returns an item's id, which stays the same when the item changes. */
  readonly key: (item: A) => string;
  /** For lists that are loaded from the end. Each page is reversed and inserted before the previous pages. */
  readonly reverse?: boolean;
  /** How the service sorts its pages, if known. Tells whether a new item belongs to the loaded pages, and where. */
  readonly comparePaged?: (a: A, b: A) => number;
}
interface Items<A> {
  readonly items: readonly A[];
}

/** Whether the items still belong to the previous query. */
export const isOutdated = <Q>({ query, itemsQuery }: PagedList<Q, unknown>): boolean =>
  itemsQuery !== undefined && !isDeepEqual(query, itemsQuery);

/** Inserts an item at its sorted position. Removes the previous version of the item. */
export const withItem = <A, L extends Items<A>>(list: L, item: A, { compare, key }: ItemOrder<A>): L => ({
  ...list,
  items: upsert({ items: list.items, compare, same: (a, b) => key(a) === key(b) }, item).items,
});
export const withoutItem = <A, L extends Items<A>>(list: L, removedKey: string, { key }: ItemOrder<A>): L =>
  list.items.some((item) => key(item) === removedKey)
    ? { ...list, items: list.items.filter((item) => key(item) !== removedKey) }
    : list;

/**
 * Updates a pushed item. If it is not listed yet, adds it if `canAdd` is true and its sorted position is within the
 * loaded pages. Otherwise a later page will include the item.
 */
export const withPushedItem = <A, L extends PagedList<unknown, A>>(
  list: L,
  item: A,
  order: ItemOrder<A>,
  canAdd = true,
): L => {
  const { compare, key, reverse, comparePaged = reverse ? (a, b) => compare(b, a) : compare } = order;
  const { items, pages, lastFetchedItem } = list;
  const isInLoadedRange =
    pages.__tpe === 'Complete' || (lastFetchedItem !== undefined && comparePaged(item, lastFetchedItem) <= 0);
  const isListed = items.some((other) => key(other) === key(item));
  return isListed || (canAdd && isInLoadedRange) ? withItem(list, item, order) : list;
};

// biome-ignore lint/suspicious/noExplicitAny: stands for a list of any type
type AnyList = PagedList<any, any>;
type Item<L extends AnyList> = L['items'][number];

/**
 * Changes the items. If a page is loading, the change is applied again when the page arrives, since the server may have
 * created the page before the change. Therefore `step` must be idempotent.
 */
export const changeItems = <L extends AnyList>(list: L, step: (list: L) => L): L => {
  const { pages, changesWhileLoading = [] } = list;
  const changed = step(list);
  return pages.__tpe === 'Loading' ? { ...changed, changesWhileLoading: [...changesWhileLoading, step] } : changed;
};

interface QueryPagingOptions<L extends AnyList> extends ItemOrder<Item<L>> {
  /** The cell that holds the list. Its value may have additional fields, which stay unchanged. */
  readonly list: SourceRef<L>;
  readonly requestPage: RequestPage<L['query'], Item<L>>;
  readonly pageSize: number;
}

/** Loads a list page by page. The query and the items may change at any time, even while a page is loading. */
interface QueryPagingService<L extends AnyList> {
  /** Loads the next page. Does nothing while a page is loading, or after the last one. */
  readonly nextPage: Effect.Effect<void>;
  /** Restarts the list, perhaps with another query. `nextPage` or `reload` then replaces the old items. */
  readonly restart: (change: (query: L['query']) => L['query']) => Effect.Effect<void>;
  /**
   * Loads the first page, or reloads as many items as the list has. Fails if a request fails, unless the list was
   * cleared or restarted in the meantime.
   */
  readonly reload: Effect.Effect<void, RequestFailure>;
  /** Reloads a list that may have missed changes. Does nothing before its first page has been requested. */
  readonly refresh: Effect.Effect<void, RequestFailure>;
  readonly changeItems: (step: (list: L) => L) => Effect.Effect<void>;
}

export const makeQueryPagingService = <L extends AnyList>(options: QueryPagingOptions<L>): QueryPagingService<L> => {
  type A = Item<L>;
  const { list, requestPage, pageSize, compare, key, reverse, comparePaged } = options;
  /** Fetches the pages of the current query. Undefined until the first page is requested. */
  let currentLoader: PagingService<A> | undefined;
  /** Whether the first page of the current query has yet to arrive. */
  let isAwaitingFirst = true;
  /** Interrupts outdated requests, which would delay the latest one on a slow connection. */
  const latest = makeTakeLatest<'page'>();

  const resetLoader = ({ query }: L) => {
    isAwaitingFirst = true;
    currentLoader = makePagingService(requestPage, query);
    return currentLoader;
  };
  /** Converts between the order of the list and the order of the pages, which differ if `reverse` is set. */
  const reverseIfNeeded = (items: readonly A[]) => (reverse ? [...items].reverse() : items);
  const order = { compare: reverse ? (a: A, b: A) => compare(b, a) : compare, key };
  const appendItems = ({ items, lastFetchedItem }: PagedList<unknown, A>, fetched: readonly A[]) => {
    const received = new Map(fetched.map((item) => [key(item), item])); // pages may overlap
    const others = reverseIfNeeded(items).filter((item) => !received.has(key(item)));
    if (comparePaged) return reverseIfNeeded([...others, ...received.values()].sort(comparePaged));
    // Push messages may have moved items to positions after the loaded pages. Those items are at the end of the list
    // and are now sorted into the new page. All others stay in the order of the service, which may sort differently.
    let end = others.length;
    while (end > 0 && lastFetchedItem !== undefined && order.compare(lastFetchedItem, others[end - 1]!) < 0) end--;
    const joined: Items<A> = { items: [...others.slice(0, end), ...received.values()] };
    return reverseIfNeeded(others.slice(end).reduce((list, item) => withItem(list, item, order), joined).items);
  };

  const fetchPages = (loader: PagingService<A>, loadedCount: number) => {
    const hasItems = () => list.now().items.length > 0 && !isOutdated(list.now());
    /** Changes the list, unless it has been restarted or reloaded since this request started. */
    const changeIfCurrent = (change: (paged: L) => L) =>
      list.update((paged) => (loader === currentLoader ? change(paged) : paged));
    /**
     * Fetches the next page. A reload fetches pages until the list is as long as before, since one large page would be
     * too slow on a bad connection.
     */
    const fetchAll = Effect.gen(function* () {
      const pages: Page<A>[] = [];
      let missing = loadedCount;
      do {
        const request = loader.nextPage(pageSize);
        const page = yield* hasItems() ? request : orIfNotFound(request, { items: [], isLast: true });
        if (!page) break;
        pages.push(page);
        missing = page.isLast ? 0 : missing - page.items.length;
      } while (missing > 0 && loader === currentLoader);
      return pages;
    });
    const storePages = (pages: readonly Page<A>[]) =>
      changeIfCurrent((paged) => {
        const received = pages.flatMap((page) => page.items);
        const before = isAwaitingFirst ? emptyList(paged.query) : paged;
        isAwaitingFirst = false;
        const joined = change<AnyList>(paged, {
          items: reuseEqualItems(paged.items, appendItems(before, received), key),
          itemsQuery: paged.query,
          pages: pages.at(-1)?.isLast ? completePages : morePages,
          lastFetchedItem: received.at(-1) ?? before.lastFetchedItem,
          changesWhileLoading: undefined,
        }) as L;
        return (paged.changesWhileLoading ?? []).reduce((changed, step) => step(changed as never) as L, joined);
      });
    return fetchAll.pipe(
      Effect.flatMap(storePages),
      Effect.catch((failure) =>
        changeIfCurrent((paged) => ({
          ...paged,
          ...(isOutdated(paged) && { items: [] }),
          pages: failedPages(failure),
        })),
      ),
      Effect.onError(() => changeIfCurrent((paged) => ({ ...paged, pages: morePages }))),
    );
  };
  const load = (choose: (paged: L) => PagingService<A> | undefined) =>
    Effect.flatten(
      list.modify((paged) => {
        const wasStarted = currentLoader !== undefined;
        const loader = choose(paged);
        if (!loader) return [paged, Effect.void];
        const loadedCount = wasStarted && isAwaitingFirst && !isOutdated(paged) ? paged.items.length : 0;
        const page = latest('page', fetchPages(loader, loadedCount));
        return [change<AnyList>(paged, { pages: loadingPages, changesWhileLoading: undefined }) as L, page];
      }),
    );
  const reload = Effect.andThen(
    load(resetLoader),
    Effect.suspend(() => {
      const { pages } = list.now();
      return pages.__tpe === 'Failed' ? Effect.fail(pages.failure) : Effect.void;
    }),
  );

  /** Whether the service has refused the next page. It may no longer know the cursor, so the list must be reloaded. */
  const isNextPageRefused = ({ pages }: L) => pages.__tpe === 'Failed' && isRefusal(pages.failure);

  return {
    nextPage: load((paged) => {
      if (!canLoadPage(paged.pages)) return undefined;
      return isAwaitingFirst || isNextPageRefused(paged) ? resetLoader(paged) : currentLoader;
    }),
    reload,
    refresh: Effect.suspend(() => (currentLoader ? reload : Effect.void)),
    restart: (change) =>
      list.update((paged) => {
        isAwaitingFirst = true;
        currentLoader = undefined;
        return { ...paged, query: change(paged.query), pages: morePages };
      }),
    changeItems: (step) => list.update((paged) => changeItems(paged, step)),
  };
};
