import { array, base64, type Codec, int32, type Json, makeCodec, optional, record } from './Codec';
import { JsonFailure } from './JsonFailure';

/** A request for the first page of a query, or for a later page. `page` is the cursor from the previous page. */
export type PagedQuery<Q> =
  { readonly query: Q; readonly count: number } | { readonly page: string; readonly count: number };

const NextPage = record('NextPage', { page: base64, count: int32 });

export const pagedQuery = <Q>(query: Codec<Q>): Codec<PagedQuery<Q>> => {
  const Query = record('Query', { query, count: int32 });
  return makeCodec<PagedQuery<Q>>(
    'PagedQuery',
    (json) => {
      const next = NextPage.read(json);
      return next instanceof JsonFailure ? (Query.read(json) as PagedQuery<Q> | JsonFailure) : next;
    },
    (value) => {
      if ('page' in value) return NextPage.write(value);
      const written = query.write(value.query) as Json | JsonFailure | undefined;
      return written instanceof JsonFailure ? written : { query: written ?? {}, count: value.count };
    },
  );
};

/** One page of results, with the cursor of the next page. The last page has no cursor. */
export interface PagedResult<A> {
  readonly result: readonly A[];
  readonly next?: string;
}

export const pagedResult = <A>(item: Codec<A>): Codec<PagedResult<A>> => {
  const Page = record('PagedResult', { result: array(item), next: optional(base64) });
  return {
    ...Page,
    read: (json) => {
      if (json === undefined) return { result: [] }; // the service may send an empty response if there are no results
      const lacks = typeof json === 'object' && json !== null && !('result' in json);
      return lacks ? new JsonFailure('Expected `result` key, got ', { value: json }) : Page.read(json);
    },
  };
};
