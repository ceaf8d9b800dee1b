import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { silenceConsole } from '../../test/silenceConsole';
import { Clock, Effect } from '../effect';
import type { FailureReason } from './RequestFailure';
import { retryEachUntilSettled } from './retryUntilSettled';

silenceConsole();
vi.hoisted(() => vi.spyOn(Math, 'random').mockReturnValue(0)); // makes each pause as long as possible

/** Returns the requests of one hour, grouped by the requested items. Every request that includes "bad" fails. */
const askFor = (things: readonly string[], reason: FailureReason) =>
  Effect.gen(function* () {
    const asked: string[] = [];
    const ask = (some: readonly string[]) =>
      Effect.suspend(() => {
        asked.push(some.join(' and '));
        return some.includes('bad') ? Effect.fail({ reason, message: '' }) : Effect.void;
      });
    yield* Effect.forkChild(retryEachUntilSettled(things, ask, 'Unable to load items'), { startImmediately: true });
    yield* TestClock.adjust('1 hour');
    return Object.fromEntries(['good and bad', 'good', 'bad'].map((key) => [key, asked.filter((one) => one === key)]));
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise);

test.each<[string, FailureReason, together: number, good: number, bad: number]>([
  ['retries only the broken item, in the end every half minute', 'Broken', 1, 1, 122],
  ['does not retry a refused item', 'Forbidden', 1, 1, 1],
  ['retries all items together while the service does not respond', 'Unanswered', 122, 0, 0],
])('%s', async (_, reason, together, good, bad) => {
  const asked = await askFor(['good', 'bad'], reason);
  expect(Object.values(asked).map(({ length }) => length)).toEqual([together, good, bad]);
});

const many = Array.from({ length: 300 }, (_, n) => n);
test.each<
  [string, fails: (some: readonly number[], since: number, asked: number) => boolean, after: number, most: number]
>([
  ['one request fails', (_, __, asked) => asked === 1, 0, 4],
  ['the service fails for a minute', (_, since) => since < 60_000, 75_000, 9],
  ['one item is broken', (some) => some.includes(100), 5_000, 30],
  ['the first item is broken', (some) => some.includes(0), 5_000, 30],
])('loads many items with few requests when %s', async (_, fails, after, most) => {
  const missing = new Set(many);
  let asked = 0;
  const ask = (some: readonly number[]) =>
    Effect.flatMap(Clock.currentTimeMillis, (now) => {
      asked++;
      if (fails(some, now, asked)) return Effect.fail({ reason: 'Broken' as const, message: '' });
      for (const one of some) missing.delete(one);
      return Effect.void;
    });
  await Effect.gen(function* () {
    yield* Effect.forkChild(retryEachUntilSettled(many, ask, 'Unable to load items'), { startImmediately: true });
    yield* TestClock.adjust(after);
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise);
  expect(missing.size).toBeLessThan(2);
  expect(asked).toBeLessThanOrEqual(most);
});
