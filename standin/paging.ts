import { type Codec, int32Key, mapCodec } from '../src/core/Codec';
import { JsonFailure } from '../src/core/JsonFailure';
import { type PagedQuery, pagedResult } from '../src/core/PagedQuery';
import type { Company } from './company/company';
import { newId } from './company/newId';
import { json, makeErrorReply, type Reply } from './reply';

/** The number of items that a client requests, at least one. */
export const itemCount = mapCodec(
  int32Key,
  'Count',
  (value) => (value > 0 ? value : new JsonFailure('Must be at least 1')),
  (value) => value,
);

interface PagedRequest<Query> {
  readonly company: Company;
  readonly path: string;
  readonly body: PagedQuery<Query>;
}

/** Returns one page of a query's results. No item appears on two pages, even if the data changes in between. */
export const makePageReply = <Query, Item>(
  { company: { nextPageByCursor }, path, body }: PagedRequest<Query>,
  item: Codec<Item>,
  idOf: (item: Item) => string,
  find: (query: Query) => readonly Item[],
  arrange: (page: readonly Item[]) => readonly Item[] = (page) => page,
): Reply => {
  const pageAfter = (query: Query, sent: ReadonlySet<string>) => (count: number) => {
    const rest = find(query).filter((found) => !sent.has(idOf(found)));
    const page = rest.slice(0, count);
    const result = arrange(page);
    if (page.length === rest.length) return json(pagedResult(item), { result });
    const next = Buffer.from(newId()).toString('base64');
    nextPageByCursor.set(path + next, pageAfter(query, new Set([...sent, ...result.map(idOf)])));
    return json(pagedResult(item), { result, next });
  };
  if (body.count < 1) return makeErrorReply(400, 'The count must be at least 1');
  const page = 'page' in body ? nextPageByCursor.get(path + body.page) : pageAfter(body.query, new Set());
  return page ? page(body.count) : makeErrorReply(400, 'Unknown cursor');
};
