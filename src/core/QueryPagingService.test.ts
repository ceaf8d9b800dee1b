import { expect, test, vi } from 'vitest';
import { testWire } from '../../test/wire';
import { Deferred, Effect, Fiber } from '../effect';
import { int32, nothing, text } from './Codec';
import { type PagedQuery, type PagedResult, pagedQuery, pagedResult } from './PagedQuery';
import { complete, failed, loading, more } from './Pages';
import { emptyList, type ItemOrder, makeQueryPagingService, type PagedList, withItem } from './QueryPagingService';
import type { RequestFailure } from './RequestFailure';
import { makeSourceRef } from './SourceRef';

testWire([
  { title: 'the first page', codec: pagedQuery(text), json: '{"query":"a","count":20}' },
  { title: 'a later page', codec: pagedQuery(text), json: '{"page":"AQI=","count":20}' },
  { title: 'the last page', codec: pagedResult(int32), json: '{"result":[1,2]}', value: { result: [1, 2] } },
  {
    title: 'no page',
    codec: pagedResult(int32),
    json: '{"items":[1]}',
    refused: 'Expected `result` key, got {"items":[1]}',
  },
  {
    title: 'a bad item',
    codec: pagedResult(int32),
    json: '{"result":["a"]}',
    refused: 'Failed to read PagedResult.result: IntExpected type number, got string',
  },
]);

test('a query without content is written as an empty one', () => {
  expect(pagedQuery(nothing).write({ query: undefined, count: 20 })).toEqual({ query: {}, count: 20 });
});

type Item = readonly [order: number, key: string];
const { runPromise } = Effect;

/** A server whose answers the test gives one by one. */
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

const makeList = (reverse = false) => {
  const server = makeServer();
  const cell = makeSourceRef<PagedList<string, Item>>(emptyList('a'));
  const list = makeQueryPagingService({ list: cell, ask: server.ask, count: 2, reverse, ...order });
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
    search: (query: string) => runPromise(list.query(() => query)),
    list,
  };
};

test('pages follow one another, one at a time, and a failed one is asked for again', async () => {
  const { server, listNow, keys, load } = makeList();
  const first = load();
  await load();
  expect(listNow()).toEqual({ items: [], query: 'a', pages: loading });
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
  expect(listNow()).toMatchObject({ pages: failed({ reason: 'Unanswered', message: 'Failed Query: no network' }) });
  const again = load();
  await server.answer([[3, 'c']]);
  await again;
  expect(keys()).toBe('abc');
  expect(listNow()).toMatchObject({ query: 'a', pages: complete });

  await load();
  expect(server.asked).toEqual([
    { query: 'a', count: 2 },
    { page: 'AQ==', count: 2 },
    { page: 'AQ==', count: 2 },
  ]);
});

test('after a page that the service does not know any more, all is read again', async () => {
  const { server, keys, load } = makeList();
  const first = load();
  await server.answer([[1, 'a']], 'AQ==');
  await first;
  const refused = load();
  await server.fail('Unknown page', 'Refused');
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

test('what is pushed while a page is on its way is neither lost nor doubled', async () => {
  const { server, keys, load, push } = makeList();
  const first = load();
  await push([2, 'b']);
  await server.answer(
    [
      [1, 'a'],
      [3, 'c'],
    ],
    'AQ==',
  ); // written before the push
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

test('a new query keeps the old items until its first page, and takes no page of the old one', async () => {
  const { server, listNow, keys, load, search } = makeList();
  const first = load();
  await server.answer([[1, 'a']], 'AQ==');
  await first;
  const late = load();
  await search('ab');
  expect(keys()).toBe('a');
  const next = load();
  await late; // nobody waits for its answer
  await server.answer([[2, 'b']]);
  expect(listNow()).toMatchObject({ items: [[1, 'a']], pages: loading });
  await server.answer([[3, 'c']]);
  await next;
  expect(listNow()).toMatchObject({ items: [[3, 'c']], pages: complete });

  await search('abc');
  const failing = load();
  await server.fail('no network');
  await failing;
  expect(listNow()).toMatchObject({ items: [], pages: { __tpe: 'Failed' } }); // what stood there answers something else
});

test('a reversed list grows at its head, and is read again as long as it is', async () => {
  const { server, listNow, keys, load, refresh } = makeList(true);
  await refresh(); // nothing was read yet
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
  expect(listNow().items.map((item) => before.has(item))).toEqual([true, true, true, false]); // as drawn already
  load();
  expect(server.asked.at(-1)).toEqual({ page: 'Aw==', count: 2 });
});

test('a whole list that could not be read again to its end is asked for from its beginning by the next call', async () => {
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
  expect(listNow().pages).toBe(complete);
});

test('a page request that was given up does not block the next one', async () => {
  const { server, listNow, keys, load, list } = makeList();
  const fiber = Effect.runFork(list.nextPage);
  await runPromise(Fiber.interrupt(fiber));
  expect(listNow().pages).toBe(more);
  const page = load();
  expect(server.asked).toHaveLength(2);
  server.answer([]); // nobody waits for the first
  await server.answer([[1, 'a']]);
  await page;
  expect(keys()).toBe('a');
});

test('an item that moved beyond the pages that are there stands in order as soon as the next one comes', async () => {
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
    const order = '243618'; // 1 became 7, and 3 became 5
    expect(keys()).toBe(reverse ? [...order].reverse().join('') : order);
  }
});
