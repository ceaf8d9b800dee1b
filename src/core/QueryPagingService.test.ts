import { expect, test } from 'vitest';
import { testWire } from '../../test/wire';
import { Deferred, Effect, Fiber } from '../effect';
import { int32, nothing, text } from './Codec';
import { type PagedQuery, type PagedResult, pagedQuery, pagedResult } from './PagedQuery';
import { makeQueryPagingService } from './QueryPagingService';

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
  const answers: Deferred.Deferred<PagedResult<Item>, { readonly message: string }>[] = [];
  return {
    asked,
    ask: (query: PagedQuery<string>) => {
      const answer = Deferred.makeUnsafe<PagedResult<Item>, { readonly message: string }>();
      asked.push(query);
      answers.push(answer);
      return Deferred.await(answer);
    },
    answer: (result: PagedResult<Item>) => runPromise(Deferred.succeed(answers.shift()!, result)),
    fail: (message: string) => runPromise(Deferred.fail(answers.shift()!, { message })),
  };
};
const listOf = (server: ReturnType<typeof makeServer>, reverse = false) =>
  makeQueryPagingService<string, Item>({
    ask: server.ask,
    count: 2,
    query: 'a',
    reverse,
    compare: (x, y) => x[0] - y[0],
    same: (x, y) => x[1] === y[1],
  });
const keys = ({ items }: { readonly items: readonly Item[] }) => items.map(([, key]) => key).join('');

test('pages follow one another, one at a time, and a failed one is asked for again', async () => {
  const server = makeServer();
  const list = listOf(server);
  const first = runPromise(list.nextPage);
  expect(await runPromise(list.nextPage)).toMatchObject({ items: [], complete: false });
  await server.answer({
    result: [
      [1, 'a'],
      [2, 'b'],
    ],
    next: 'AQ==',
  });
  expect(keys(await first)).toBe('ab');

  const failing = runPromise(list.nextPage);
  await server.fail('no network');
  expect(await failing).toMatchObject({ error: 'Failed Query: no network', complete: false });
  await runPromise(list.upsert([3, 'c'])); // pushed while the page that also holds it is on its way
  const again = runPromise(list.nextPage);
  await server.answer({
    result: [
      [3, 'c'],
      [4, 'd'],
    ],
  });
  const all = await again;
  expect(keys(all)).toBe('abcd');
  expect(all.complete).toBe(true);
  expect(all).not.toHaveProperty('error');

  expect(keys(await runPromise(list.nextPage))).toBe('abcd');
  expect(server.asked).toEqual([
    { query: 'a', count: 2 },
    { page: 'AQ==', count: 2 },
    { page: 'AQ==', count: 2 },
  ]);
});

test('a new query keeps the old items until its first page, and takes no page of the old one', async () => {
  const server = makeServer();
  const list = listOf(server);
  const first = runPromise(list.nextPage);
  await server.answer({ result: [[1, 'a']], next: 'AQ==' });
  await first;
  const late = runPromise(list.nextPage);
  expect(keys(await runPromise(list.query((query) => `${query}b`)))).toBe('a');
  const next = runPromise(list.nextPage);
  await server.answer({ result: [[2, 'b']] });
  expect(keys(await late)).toBe('a');
  await server.answer({ result: [] });
  expect(await next).toEqual({ items: [], query: 'ab', complete: true });
});

test('a reversed list grows at its head', async () => {
  const server = makeServer();
  const list = listOf(server, true);
  for (const result of [
    [
      [3, 'c'],
      [2, 'b'],
    ],
    [[1, 'a']],
  ] as const) {
    const page = runPromise(list.nextPage);
    await server.answer({ result, next: 'AQ==' });
    await page;
  }
  expect(keys(await runPromise(list.data))).toBe('abc');
});

test('a page request that was given up does not block the next one', async () => {
  const server = makeServer();
  const list = listOf(server);
  const fiber = Effect.runFork(list.nextPage);
  await runPromise(Effect.sleep(1));
  await runPromise(Fiber.interrupt(fiber));
  const page = runPromise(list.nextPage);
  await runPromise(Effect.sleep(1));
  expect(server.asked).toHaveLength(2);
  server.answer({ result: [] }); // nobody waits for the first
  await server.answer({ result: [[1, 'a']] });
  expect(keys(await page)).toBe('a');
});
