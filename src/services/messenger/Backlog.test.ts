import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { Effect, Scope } from '../../effect';
import { makeBacklog } from './Backlog';

test('what fails for ever is tried rarely in the end, however much was done meanwhile', () =>
  Effect.gen(function* () {
    let tries = 0;
    const fail = Effect.suspend(() => Effect.fail(tries++));
    const backlog = makeBacklog(yield* Scope.make());
    for (const work of [fail, ...Array.from({ length: 50 }, () => Effect.void)]) {
      yield* backlog.add(work);
      yield* TestClock.adjust('10 seconds');
    }
    yield* TestClock.adjust('1 hour');
    tries = 0;
    yield* TestClock.adjust('1 hour');
    expect(tries).toBeLessThan(155);
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));
