import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { Effect } from '../effect';
import { makeNotices } from './Notices';
import type { Route } from './navigation/Route';

/** The text of the visible notice. */
const textIn = ({ now }: ReturnType<typeof makeNotices>) =>
  now()
    .map(({ text = 'No answer yet' }) => text)
    .at(-1);

test('shows again that a response is missing, once a later notice has expired', () =>
  Effect.gen(function* () {
    const notices = makeNotices();
    const wait = (seconds: number) =>
      Effect.forkChild(notices.await(Effect.sleep(seconds * 1000)), { startImmediately: true });
    yield* wait(60);
    yield* wait(10);
    yield* notices.tell('Saved');
    expect(textIn(notices)).toBe('Saved');
    yield* TestClock.adjust('20 seconds');
    expect(textIn(notices)).toBe('No answer yet');
    yield* notices.clear;
    expect(textIn(notices)).toBeUndefined();
    yield* wait(10);
    yield* wait(10);
    yield* notices.clear;
    expect(textIn(notices)).toBeUndefined();
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));

test('keeps a failure notice until the user opens its screen, even if other notices come after it', () =>
  Effect.gen(function* () {
    const notices = makeNotices();
    const [chat, tasks]: readonly Route[] = [{ __tpe: 'Groups' }, { __tpe: 'Tasks' }];
    const fails = (text: string, until = chat!) => notices.tell(text, { open: Effect.void, until });
    yield* fails('Not sent: 1');
    yield* fails('Not saved', tasks);
    yield* fails('Not sent: 2');
    yield* notices.tell('Copied');
    yield* notices.tell('Saved');
    yield* notices.takeBack('Not');
    yield* TestClock.adjust('1 minute');
    expect(textIn(notices)).toBe('Not sent: 2');
    yield* notices.arrived(chat!);
    expect(textIn(notices)).toBe('Not saved');
    yield* notices.clear;
    expect(textIn(notices)).toBeUndefined();
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));
