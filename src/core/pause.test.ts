import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { Clock, Effect } from '../effect';
import type { RetryState } from './pause';

interface Phone {
  /** How long each attempt hangs, in seconds. */
  readonly hangs?: number;
  readonly random?: number;
  /** When the user presses a button, in seconds. */
  readonly presses?: readonly number[];
  /** When each failing request starts, in seconds. */
  readonly begins?: readonly number[];
}

/** Returns the times of a phone's requests, in seconds since an outage began. Simultaneous requests count as one. */
const triesOf = async ({ hangs = 0, random = 0, presses = [], begins = [0] }: Phone) => {
  vi.spyOn(Math, 'random').mockReturnValue(random);
  vi.resetModules();
  const { resetBackoff, pauseBeforeRetry } = await import('./pause');
  const tries = new Set<number>();
  const ask = Effect.gen(function* () {
    for (let failures: RetryState | undefined; ; failures = yield* pauseBeforeRetry(failures)) {
      tries.add((yield* Clock.currentTimeMillis) / 1000);
      yield* Effect.sleep(`${hangs} seconds`);
    }
  });
  return Effect.gen(function* () {
    for (let second = 0; second < 200; second++) {
      if (presses.includes(second)) resetBackoff();
      if (begins.includes(second)) yield* Effect.forkChild(ask, { startImmediately: true });
      yield* TestClock.adjust('1 second');
    }
    return [...tries];
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise);
};

test.each<[string, Phone, tries: readonly number[]]>([
  ['every half minute in the end', {}, [0, 5, 15, 35, 65, 95, 125, 155, 185]],
  [
    'at different moments than other phones',
    { random: 0.5 },
    [0, 4.5, 13.5, 31.5, 58.5, 85.5, 112.5, 139.5, 166.5, 193.5],
  ],
  [
    'at once when the user presses a button, then with short pauses again',
    { presses: [50] },
    [0, 5, 15, 35, 50, 55, 65, 85, 115, 145, 175],
  ],
  [
    'soon after the user presses a button during an attempt',
    { hangs: 3, presses: [45] },
    [0, 8, 21, 44, 52, 60, 73, 96, 129, 162, 195],
  ],
  [
    'no more often than every five seconds, however often the user presses',
    { presses: [36, 37, 38, 39] },
    [0, 5, 15, 35, 40, 45, 55, 75, 105, 135, 165, 195],
  ],
  [
    'together with other failing requests',
    { begins: [0, 81, 82, 83] },
    [0, 5, 15, 35, 65, 81, 82, 83, 86, 87, 88, 96, 116, 146, 176],
  ],
])('retries a failing request %s', async (_, phone, tries) => {
  expect(await triesOf(phone)).toEqual(tries);
});
