import { expect, test, vi } from 'vitest';
import { testWire } from '../../test/wire';
import { Deferred, Effect, Fiber } from '../effect';
import { int32, nothing, text } from './Codec';
import { type PagedQuery, type PagedResult, pagedQuery, pagedResult } from './PagedQuery';
import { completePages, failedPages, loadingPages, morePages } from './Pages';
import { emptyList, type ItemOrder, makeQueryPagingService, type PagedList, withItem } from './QueryPagingService';
import type { RequestFailure } from './RequestFailure';
import { makeSourceRef } from './SourceRef';

testWire([
  { title: 'reads a request for the first page', codec: pagedQuery(text), json: '{"query":"a","count":20}' },
  { title: 'reads a request for a later page', codec: pagedQuery(text), json: '{"page":"AQI=","count":20}' },
  { title: 'reads the last page', codec: pagedResult(int32), json: '{"result":[1,2]}', value: { result: [1, 2] } },
  {
    title: 'refuses a page without the key `result`',
    codec: pagedResult(int32),
    json: '{"items":[1]}',
    refused: 'Expected `result` key, got {"items":[1]}',
  },
  {
    title: 'refuses a page with an invalid item',
    codec: pagedResult(int32),
    json: '{"result":["a"]}',
    refused: 'Failed to read PagedResult.result: IntExpected type number, got string',
  },
]);

test('writes a query without content as an empty object', () => {
  expect(pagedQuery(nothing).write({ query: undefined, count: 20 })).toEqual({ query: {}, count: 20 });
});

type Item = readonly [order: number, key: string];
const { runPromise } = Effect;

/** A fake server. The test provides its responses one by one. */
const makeServer = () => {
  const asked: PagedQuery<string>[] = [];
  const answers: Deferred.Deferred<PagedResult<Item>, RequestFailure>[] = [];
  return {
    asked,
    ask: (query: PagedQuery<string>) => {
      const answer = Deferred.makeUnsafe<PagedResult<Item>, RequestFailure>();
      asked.push(query);
      answers.push(answer);
      return Deferred.await(answer);
    },
    answer: (result: readonly Item[], next?: string) =>
      runPromise(Deferred.succeed(answers.shift()!, { result, ...(next && { next }) })),
    fail: (message: string, reason: RequestFailure['reason'] = 'Unanswered') =>
      runPromise(Deferred.fail(answers.shift()!, { reason, message })),
  };
};
const order: ItemOrder<Item> = { compare: (x, y) => x[0] - y[0], key: ([, key]) => key };

const makeList = (reverse = false, comparePaged?: typeof order.compare) => {
  const server = makeServer();
  const cell = makeSourceRef<PagedList<string, Item>>(emptyList('a'));
  const options = { ...order, reverse, ...(comparePaged && { comparePaged }) };
  const list = makeQueryPagingService({ list: cell, requestPage: server.ask, pageSize: 2, ...options });
  const listNow = () => Effect.runSync(cell.get);
  return {
    server,
    listNow,
    keys: () =>
      listNow()
        .items.map(([, key]) => key)
        .join(''),
    load: () => runPromise(list.nextPage),
    refresh: () => runPromise(Effect.ignore(list.refresh)),
    push: (item: Item) => runPromise(list.changeItems((now) => withItem(now, item, order))),
    search: (query: string) => runPromise(list.restart(() => query)),
    list,
  };
};

test('loads pages one at a time, and retries a failed one', async () => {
  const { server, listNow, keys, load } = makeList();
  const first = load();
  await load();
  expect(listNow()).toEqual({ items: [], query: 'a', pages: loadingPages });
  await server.answer(
    [
      [1, 'a'],
      [2, 'b'],
    ],
    'AQ==',
  );
  await first;
  expect(keys()).toBe('ab');

  const failing = load();
  await server.fail('no network');
  await failing;
  expect(listNow()).toMatchObject({
    pages: failedPages({ reason: 'Unanswered', message: 'Failed Query: no network' }),
  });
  const again = load();
  await server.answer([[3, 'c']]);
  await again;
  expect(keys()).toBe('abc');
  expect(listNow()).toMatchObject({ query: 'a', pages: completePages });

  await load();
  expect(server.asked).toEqual([
    { query: 'a', count: 2 },
    { page: 'AQ==', count: 2 },
    { page: 'AQ==', count: 2 },
  ]);
});

test('reloads the list when the service no longer knows the next page', async () => {
  const { server, keys, load } = makeList();
  const first = load();
  await server.answer([[1, 'a']], 'AQ==');
  await first;
  const refused = load();
  await server.fail('Unknown page', 'Overtaken');
  await refused;
  const again = load();
  await server.answer([
    [1, 'a'],
    [2, 'b'],
  ]);
  await again;
  expect(keys()).toBe('ab');
  expect(server.asked.at(-1)).toEqual({ query: 'a', count: 2 });
});

test('neither loses nor duplicates items that are pushed while a page is loading', async () => {
  const { server, keys, load, push } = makeList();
  const first = load();
  await push([2, 'b']);
  await server.answer(
    [
      [1, 'a'],
      [3, 'c'],
    ],
    'AQ==',
  ); // the server created this page before it pushed the item
  await first;
  expect(keys()).toBe('abc');
  const second = load();
  await push([4, 'd']);
  await server.answer([
    [4, 'd'],
    [5, 'e'],
  ]);
  await second;
  expect(keys()).toBe('abcde');
});

test('keeps the old items until the first page of a new query arrives, and ignores pages of the old query', async () => {
  const { server, listNow, keys, load, search } = makeList();
  const first = load();
  await server.answer([[1, 'a']], 'AQ==');
  await first;
  const late = load();
  await search('ab');
  expect(keys()).toBe('a');
  const next = load();
  await late; // interrupted by the new query
  await server.answer([[2, 'b']]);
  expect(listNow()).toMatchObject({ items: [[1, 'a']], pages: loadingPages });
  await server.answer([[3, 'c']]);
  await next;
  expect(listNow()).toMatchObject({ items: [[3, 'c']], pages: completePages });

  await search('abc');
  const failing = load();
  await server.fail('no network');
  await failing;
  expect(listNow()).toMatchObject({ items: [], pages: { __tpe: 'Failed' } }); // the old items belong to another query
});

test('adds pages at the start of a reversed list, and reloads as many items as the list has', async () => {
  const { server, listNow, keys, load, refresh } = makeList(true);
  await refresh(); // does nothing, since no page has been loaded
  for (const page of [
    [
      [5, 'e'],
      [4, 'd'],
    ],
    [
      [3, 'c'],
      [2, 'b'],
    ],
  ] as const) {
    const loaded = load();
    await server.answer(page, 'AQ==');
    await loaded;
  }
  expect(keys()).toBe('bcde');
  const before = new Set(listNow().items);
  const again = refresh();
  expect(server.asked.at(-1)).toEqual({ query: 'a', count: 2 });
  await server.answer(
    [
      [6, 'f'],
      [5, 'e'],
    ],
    'Ag==',
  );
  await vi.waitFor(() => expect(server.asked.at(-1)).toEqual({ page: 'Ag==', count: 2 }));
  expect(keys()).toBe('bcde');
  await server.answer(
    [
      [3, 'c'],
      [2, 'b'],
    ],
    'Aw==',
  );
  await again;
  expect(keys()).toBe('bcef');
  expect(listNow().items.map((item) => before.has(item))).toEqual([true, true, true, false]); // same objects as before
  load();
  expect(server.asked.at(-1)).toEqual({ page: 'Aw==', count: 2 });
});

test.each([
  ['keeps the order of the service, which may sort by other rules', undefined, 'acbd'],
  ['sorts an item that was created between two pages, if the order of the service is known', order.compare, 'abcd'],
])('%s', async (_, comparePaged, expected) => {
  const { server, keys, load } = makeList(false, comparePaged);
  for (const page of [
    [
      [1, 'a'],
      [3, 'c'],
    ],
    [
      [2, 'b'],
      [4, 'd'],
    ],
  ] as const) {
    const loaded = load();
    await server.answer(page, 'AQ==');
    await loaded;
  }
  expect(keys()).toBe(expected);
});

test('starts with the first page again after a reload has failed halfway', async () => {
  const { server, listNow, keys, load, refresh } = makeList();
  const pages = async (asking: Promise<void>, ...[first, second]: readonly (readonly Item[])[]) => {
    await server.answer(first!, 'AQ==');
    await vi.waitFor(() => expect(server.asked.at(-1)).toHaveProperty('page'));
    await (second ? server.answer(second) : server.fail('no network'));
    await asking;
  };
  const first = load();
  await server.answer([[1, 'a']], 'AQ==');
  await first;
  const second = load();
  await server.answer([[2, 'b']]);
  await second;
  await pages(refresh(), [[3, 'c']]);
  expect(keys()).toBe('ab');
  await pages(load(), [[4, 'd']], [[5, 'e']]);
  expect(keys()).toBe('de');
  expect(listNow().pages).toBe(completePages);
});

test('loads a page after an earlier request was interrupted', async () => {
  const { server, listNow, keys, load, list } = makeList();
  const fiber = Effect.runFork(list.nextPage);
  await runPromise(Fiber.interrupt(fiber));
  expect(listNow().pages).toBe(morePages);
  const page = load();
  expect(server.asked).toHaveLength(2);
  server.answer([]); // the response to the interrupted request
  await server.answer([[1, 'a']]);
  await page;
  expect(keys()).toBe('a');
});

test('keeps the list sorted when the next page arrives after an item has moved beyond the loaded pages', async () => {
  for (const reverse of [false, true]) {
    const { server, keys, load, push } = makeList(reverse);
    const far = (n: number) => (reverse ? -n : n);
    for (const [page, moved] of [
      [
        [1, 2],
        [7, 1],
      ],
      [
        [3, 4],
        [5, 3],
      ],
      [
        [6, 8],
        [8, 8],
      ],
    ] as const) {
      const loaded = load();
      await server.answer(
        page.map((n) => [far(n), String(n)]),
        'AQ==',
      );
      await loaded;
      await push([far(moved[0]), String(moved[1])]);
    }
    const order = '243618'; // item 1 was moved to between 6 and 8, item 3 to between 4 and 6
    expect(keys()).toBe(reverse ? [...order].reverse().join('') : order);
  }
});
