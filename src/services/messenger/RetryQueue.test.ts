import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import type { FailureReason } from '../../core/RequestFailure';
import { Effect, Scope } from '../../effect';
import { makeRetryQueue } from './RetryQueue';

test.each<[FailureReason, string, most: number]>([
  ['Broken', 'with long pauses', 154],
  ['Forbidden', 'only on demand', 0],
])('a request that always fails with %s is retried %s', (reason, _, most) =>
  Effect.gen(function* () {
    let tries = 0;
    const fail = Effect.suspend(() => {
      tries++;
      return Effect.fail({ reason, message: '' });
    });
    const backlog = makeRetryQueue(yield* Scope.make());
    for (const work of [fail, ...Array.from({ length: 50 }, () => Effect.void)]) {
      yield* backlog.add(work);
      yield* TestClock.adjust('10 seconds');
    }
    yield* TestClock.adjust('1 hour');
    tries = 0;
    yield* TestClock.adjust('1 hour');
    expect(tries).toBeLessThanOrEqual(most);
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise),
);
