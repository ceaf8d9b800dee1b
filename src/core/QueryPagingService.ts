import { Effect, Result } from '../effect';
import type { HttpProgress } from './HttpProgress';
import type { PagedQuery, PagedResult } from './PagedQuery';
import { type SortedVector, upsert } from './SortedVector';

export type QueryPage<Q, A> = (query: PagedQuery<Q>) => Effect.Effect<PagedResult<A>, { readonly message: string }>;

interface Page<A> {
  readonly items: readonly A[];
  readonly last: boolean;
}
export interface PagingService<A> {
  /** The following page, or nothing while one is being fetched. A failed page is asked for again. */
  readonly nextPage: Effect.Effect<HttpProgress<Page<A>> | undefined>;
}

/** The pages of one query, one after the other. */
export const makePagingService = <Q, A>(ask: QueryPage<Q, A>, count: number, query: Q): PagingService<A> => {
  let fetching = false;
  let exhausted = false;
  let next: string | undefined;
  const fetch = Effect.gen(function* () {
    if (exhausted) return { __tpe: 'Done', value: { items: [], last: true } } as const;
    const answer = yield* Effect.result(ask(next === undefined ? { query, count } : { page: next, count }));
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

export interface QueryPagingData<Q, A> {
  readonly items: readonly A[];
  /** Why the last page could not be had. */
  readonly error?: string;
  readonly query: Q;
  /** The last page is there. */
  readonly complete: boolean;
}
interface State<Q, A> extends QueryPagingData<Q, A> {
  readonly paging: PagingService<A>;
  /** The items are still those of an earlier query, until the first page of this one arrives. */
  readonly resetPending: boolean;
}

export interface QueryPagingOptions<Q, A> extends Omit<SortedVector<A>, 'items'> {
  readonly ask: QueryPage<Q, A>;
  readonly count: number;
  readonly query: Q;
  /** Each page stands, turned round, before the one received earlier: for lists that end with the newest. */
  readonly reverse?: boolean;
}

/** The pages of a changing query as one list, which pushes and edits change item by item. */
export interface QueryPagingService<Q, A> {
  readonly data: Effect.Effect<QueryPagingData<Q, A>>;
  readonly nextPage: Effect.Effect<QueryPagingData<Q, A>>;
  /** Changes the query. The list stays as it is until the next page. */
  readonly query: (change: (query: Q) => Q) => Effect.Effect<QueryPagingData<Q, A>>;
  readonly upsert: (item: A) => Effect.Effect<QueryPagingData<Q, A>>;
  readonly remove: (item: A) => Effect.Effect<QueryPagingData<Q, A>>;
  readonly filter: (keep: (item: A) => boolean) => Effect.Effect<QueryPagingData<Q, A>>;
  readonly replaceItems: (items: readonly A[]) => Effect.Effect<QueryPagingData<Q, A>>;
}

const withoutError = <Q, A>({ error: _, ...held }: State<Q, A>): State<Q, A> => held;

export const makeQueryPagingService = <Q, A>(options: QueryPagingOptions<Q, A>): QueryPagingService<Q, A> => {
  const { ask, count, compare, same, reverse } = options;
  const start = (query: Q) => ({ query, complete: false, paging: makePagingService(ask, count, query) });
  let state: State<Q, A> = { ...start(options.query), items: [], resetPending: false };

  const view = (): QueryPagingData<Q, A> => {
    const { paging: _, resetPending: __, ...data } = state;
    return data;
  };
  const change = (next: (held: State<Q, A>) => State<Q, A>) =>
    Effect.sync(() => {
      state = next(state);
      return view();
    });
  const changeItems = (next: (items: readonly A[]) => readonly A[]) =>
    change((held) => ({ ...held, items: next(held.items) }));

  const join = ({ items, resetPending }: State<Q, A>, received: readonly A[]) => {
    const page = reverse ? [...received].reverse() : received;
    if (resetPending) return page;
    const fresh = page.filter((item) => !items.some((held) => same(held, item))); // pushes may have brought it before
    return reverse ? [...fresh, ...items] : [...items, ...fresh];
  };

  return {
    data: Effect.sync(view),
    nextPage: Effect.suspend(() => {
      const { paging } = state;
      return Effect.flatMap(paging.nextPage, (progress) =>
        change((held) => {
          if (held.paging !== paging) return held; // the query has changed, and with it what belongs here
          if (progress?.__tpe === 'Failed') return { ...held, error: progress.message };
          if (progress?.__tpe !== 'Done') return held;
          const { items, last } = progress.value;
          return { ...withoutError(held), items: join(held, items), resetPending: false, complete: last };
        }),
      );
    }),
    query: (next) => change((held) => ({ ...withoutError(held), ...start(next(held.query)), resetPending: true })),
    upsert: (item) => changeItems((items) => upsert({ items, compare, same }, item).items),
    remove: (item) => changeItems((items) => items.filter((held) => !same(held, item))),
    filter: (keep) => changeItems((items) => items.filter(keep)),
    replaceItems: (items) => changeItems(() => items),
  };
};
