import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { quietLog } from '../../test/quietLog';
import { Effect } from '../effect';
import type { FailureReason } from './RequestFailure';
import { untilEachAnswered } from './untilAnswered';

quietLog();

/** How often each was asked for alone within an hour, while one of them goes on failing. */
const askFor = (things: readonly string[], reason: FailureReason) =>
  Effect.gen(function* () {
    const asked: string[] = [];
    const ask = (some: readonly string[]) =>
      Effect.suspend(() => {
        asked.push(some.join(' and '));
        return some.includes('bad') ? Effect.fail({ reason, message: '' }) : Effect.void;
      });
    yield* Effect.forkChild(untilEachAnswered(things, ask, 'Unable to ask'), { startImmediately: true });
    yield* TestClock.adjust('1 hour');
    return Object.fromEntries(['good and bad', 'good', 'bad'].map((key) => [key, asked.filter((one) => one === key)]));
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise);

test.each<[string, FailureReason, together: number, good: number, bad: number]>([
  ['what is broken is asked for by itself, ever more rarely', 'Broken', 1, 1, 17],
  ['what is refused is not asked for again', 'Forbidden', 1, 1, 1],
  ['silence may end at any moment', 'Unanswered', 721, 0, 0],
])('%s', async (_, reason, together, good, bad) => {
  const asked = await askFor(['good', 'bad'], reason);
  expect(Object.values(asked).map(({ length }) => length)).toEqual([together, good, bad]);
});
