import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { Effect } from '../effect';
import { makeNotices } from './Notices';

test('whoever still waits for an answer is told so again after whatever else was told', () =>
  Effect.gen(function* () {
    const notices = makeNotices();
    const shown = Effect.scoped(Effect.flatMap(notices.source.subscribe, ({ next }) => next));
    const wait = (seconds: number) =>
      Effect.forkChild(notices.await(Effect.sleep(seconds * 1000)), { startImmediately: true });
    yield* wait(60);
    yield* wait(10);
    yield* notices.tell('Saved');
    expect(yield* shown).toEqual({ text: 'Saved' });
    yield* TestClock.adjust('20 seconds');
    expect(yield* shown).toEqual({});
    yield* TestClock.adjust('1 minute');
    expect(yield* shown).toBeUndefined();
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));
