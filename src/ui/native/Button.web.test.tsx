import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { pauseBeforeRetry } from '../../core/pause';
import { Deferred, Effect, Fiber } from '../../effect';
import { Button } from './Button';

test('ignores presses while an action is running, and accepts them again even if the action crashed', async () => {
  let presses = 0;
  const answer = Effect.runSync(Deferred.make<void>());
  const send = () =>
    Effect.andThen(
      Effect.sync(() => presses++),
      Deferred.await(answer),
    );
  mount(<Button title="Send" onPress={send} />);
  const button = page.getByRole('button', { name: 'Send' });
  await button.dblClick();
  await button.click();
  expect(presses).toBe(1);
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  Effect.runSync(Deferred.die(answer, 'No connection'));
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  expect(presses).toBe(2);
});

test('retries waiting requests without further delay when the user presses a button', () =>
  Effect.gen(function* () {
    mount(<Button title="Send" onPress={() => Effect.void} />);
    const waiting = yield* Effect.forkChild(Effect.flatMap(pauseBeforeRetry(), pauseBeforeRetry), {
      startImmediately: true,
    });
    yield* TestClock.adjust('10 seconds');
    expect(waiting.pollUnsafe()).toBeUndefined();
    yield* Effect.promise(() => page.getByRole('button', { name: 'Send' }).click());
    expect(yield* Fiber.join(waiting)).toMatchObject({ count: 0 });
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));
