import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { makeChance } from '../../standin/company/chance';
import { silenceConsole } from '../../test/silenceConsole';
import { Effect } from '../effect';
import * as RecentList from './RecentList';
import type { RequestFailure } from './RequestFailure';
import { makeRecentListLoader } from './recentListLoader';
import { makeSourceRef } from './SourceRef';
import { startUnscoped } from './work';

silenceConsole();

const failure: RequestFailure = { reason: 'Unanswered', message: '' };
const order: RecentList.RecentListOrder<number> = { compare: (a, b) => a - b, pageSize: 4 };
const numbers = (from: number, to: number) => Array.from({ length: Math.max(0, to - from + 1) }, (_, i) => from + i);

/** A list of numbers, and a service that has all numbers up to `last`. Requests and responses take `delay` ms each. */
const setUp = (fails: () => boolean, delay = () => 500) => {
  const list = makeSourceRef<RecentList.RecentList<number>>(RecentList.emptyRecentList);
  const service = { last: 9 };
  const asked: (number | undefined)[] = [];
  const found: number[] = [];
  const reader = makeRecentListLoader<'here', number, RecentList.RecentList<number>>({
    run: startUnscoped,
    failureMessage: 'Unable to load numbers',
    order,
    getList: list.now,
    change: (_, by) => list.update(by),
    requestPage: (_, before) =>
      Effect.gen(function* () {
        asked.push(before);
        yield* Effect.sleep(delay());
        const last = before ? before - 1 : service.last;
        yield* Effect.sleep(delay());
        return fails() ? yield* Effect.fail(failure) : numbers(Math.max(1, last - order.pageSize + 1), last).reverse();
      }),
    applyNewItems: (tail, _, news) => {
      found.push(...news);
      return tail;
    },
  });
  return { reader, list, service, asked, found };
};
const start = (work: Effect.Effect<unknown, unknown>) => Effect.forkChild(work, { startImmediately: true });
const run = (work: Effect.Effect<void>) => Effect.runPromise(Effect.provide(work, TestClock.layer()));

test('retries the first page, loads each older page once, and loads the newest page after missed push messages', () =>
  run(
    Effect.gen(function* () {
      const failures = [true];
      const { reader, list, service, asked, found } = setUp(() => failures.pop() ?? false);
      yield* start(reader.loadOlder('here'));
      yield* TestClock.adjust('1 second');
      expect(list.now().pages).toEqual({ __tpe: 'Failed', failure });
      yield* TestClock.adjust('6 seconds');
      for (const _ of [1, 2, 3]) {
        for (const __ of [1, 2]) yield* start(reader.loadOlder('here'));
        yield* TestClock.adjust('1 second');
      }
      expect(list.now()).toEqual({ items: numbers(1, 9), pages: { __tpe: 'Complete' } });
      service.last++;
      yield* start(reader.catchUp('here'));
      yield* list.update(RecentList.markMissed);
      yield* start(reader.catchUp('here'));
      yield* TestClock.adjust('1 second');
      expect([asked, found.at(-1)]).toEqual([[undefined, undefined, 6, 2, undefined], 10]);
    }),
  ));

test.each([
  [15, 1, 24],
  [40, 30, 49],
])('after %i missed items, keeps the older pages unless the gap is too large', (count, from, to) =>
  run(
    Effect.gen(function* () {
      const { reader, list, service } = setUp(() => false);
      for (const _ of [1, 2, 3]) {
        yield* start(reader.loadOlder('here'));
        yield* TestClock.adjust('1 second');
      }
      service.last += count;
      yield* list.update(RecentList.markMissed);
      yield* start(reader.catchUp('here'));
      yield* TestClock.adjust('5 seconds');
      expect(list.now().items).toEqual(numbers(from, to));
    }),
  ),
);

test('does not repeat requests forever when two calls load the newest page at once', () =>
  run(
    Effect.gen(function* () {
      const { reader, list, asked } = setUp(() => false);
      yield* start(reader.refreshNewest('here'));
      yield* TestClock.adjust(100);
      yield* start(reader.refreshNewest('here'));
      yield* TestClock.adjust('1 minute');
      expect(list.now()).toEqual({ items: numbers(6, 9), pages: { __tpe: 'More' } });
      expect(asked).toHaveLength(2);
    }),
  ));

test('loads the newest items even if the call that asked for them is interrupted', () =>
  run(
    Effect.gen(function* () {
      const { reader, list } = setUp(() => false);
      yield* start(Effect.timeoutOption(reader.refreshNewest('here'), 100));
      yield* TestClock.adjust('1 minute');
      expect(list.now()).toEqual({ items: numbers(6, 9), pages: { __tpe: 'More' } });
    }),
  ));

test('reports each new item only once', () =>
  run(
    Effect.gen(function* () {
      const { reader, list, service, found } = setUp(() => false);
      for (const _ of [1, 2]) yield* start(reader.refreshNewest('here'));
      for (const _ of [1, 2, 3]) {
        yield* TestClock.adjust('1 second');
        service.last++;
      }
      yield* start(reader.refreshNewest('here'));
      yield* TestClock.adjust('1 minute');
      expect(found).toEqual([9, 8, 7, 6, 10, 12, 11]);
      expect(list.now().items).toEqual(numbers(6, 12));
    }),
  ));

test('loads several full pages into an empty list, and then stops', () =>
  run(
    Effect.gen(function* () {
      const { reader, list, service, asked } = setUp(() => false);
      service.last = 0;
      yield* start(reader.loadOlder('here'));
      yield* TestClock.adjust('1 second');
      service.last = 2 * order.pageSize;
      yield* list.update(RecentList.markMissed);
      yield* start(reader.catchUp('here'));
      yield* TestClock.adjust('1 minute');
      expect(list.now().items).toEqual(numbers(1, 8));
      expect(asked).toEqual([undefined, undefined, 5, 1]);
    }),
  ));

test('has no gaps in the end, however push messages, pages and interruptions overlap', () =>
  run(
    Effect.gen(function* () {
      for (let seed = 1; seed <= 200; seed++) {
        const { below, pick } = makeChance(seed);
        const { reader, list, service } = setUp(
          () => below(5) === 0,
          () => below(below(4) === 0 ? 20_000 : 2000),
        );
        let connected = true;
        const say = Effect.suspend(() => {
          service.last++;
          return connected ? list.update((tail) => RecentList.addPushedItem(tail, service.last, order)) : Effect.void;
        });
        const cut = Effect.sync(() => {
          connected = false;
        });
        const connect = Effect.suspend(() => {
          connected = true;
          return Effect.andThen(list.update(RecentList.markMissed), reader.catchUp('here'));
        });
        const reopen = Effect.andThen(
          list.update((tail) => RecentList.markMissed(RecentList.keepNewest(tail, order.pageSize))),
          reader.catchUp('here'),
        );
        const older = reader.loadOlder('here');
        yield* start(older);
        for (let step = 0; step < 40; step++) {
          yield* start(pick([say, say, say, say, cut, connect, reopen, older, reader.refreshNewest('here')]));
          yield* TestClock.adjust(below(2000));
        }
        yield* start(connect);
        yield* TestClock.adjust('1 hour');
        const { items, pages, missed } = list.now();
        expect([items, missed], `seed ${seed}`).toEqual([numbers(items[0]!, service.last), undefined]);
        expect(pages.__tpe, `seed ${seed}`).not.toBe('Loading');
      }
    }),
  ));
