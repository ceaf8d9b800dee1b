import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { forEachValue } from '../core/SourceRef';
import { Effect } from '../effect';
import { makeNoticeService, type Notice } from './NoticeService';
import type { Route } from './navigation/Route';

const appState = vi.hoisted(() => ({ now: 'active', listeners: new Set<(state: string) => void>() }));
vi.mock('../platform/AppState', () => ({
  current: Effect.sync(() => appState.now),
  listen: (handler: (state: string) => void) =>
    Effect.sync(() => {
      appState.listeners.add(handler);
      return Effect.sync(() => appState.listeners.delete(handler));
    }),
}));
const enter = (state: 'active' | 'background') =>
  Effect.sync(() => {
    appState.now = state;
    for (const handler of [...appState.listeners]) handler(state);
  });

/** The text of the visible notice. */
const textIn = ({ now }: ReturnType<typeof makeNoticeService>) =>
  now()
    .map(({ text = 'No answer yet' }) => text)
    .at(-1);

test('keeps the notice about a missing response until it is dismissed, even if a newer notice comes and goes', () =>
  Effect.gen(function* () {
    const notices = makeNoticeService();
    const wait = (seconds: number) =>
      Effect.forkChild(notices.showWhilePending(Effect.sleep(seconds * 1000)), { startImmediately: true });
    yield* wait(60);
    yield* wait(10);
    yield* notices.showNotice('Saved');
    expect(textIn(notices)).toBe('Saved');
    yield* TestClock.adjust('20 seconds');
    expect(textIn(notices)).toBe('No answer yet');
    yield* notices.dismissVisible;
    expect(textIn(notices)).toBeUndefined();
    yield* wait(10);
    yield* wait(10);
    yield* notices.dismissVisible;
    expect(textIn(notices)).toBeUndefined();
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));

test('keeps a failure notice until the user opens its screen, even if other notices come after it', () =>
  Effect.gen(function* () {
    const notices = makeNoticeService();
    const [chat, tasks]: readonly Route[] = [{ __tpe: 'Groups' }, { __tpe: 'Tasks' }];
    const fails = (text: string, targetScreen = chat!) => notices.showNotice(text, { open: Effect.void, targetScreen });
    yield* fails('Not sent: 1');
    yield* fails('Not saved', tasks);
    yield* fails('Not sent: 2');
    yield* notices.showNotice('Copied');
    yield* notices.showNotice('Saved');
    yield* notices.removeStartingWith('Not');
    yield* TestClock.adjust('1 minute');
    expect(textIn(notices)).toBe('Not sent: 2');
    yield* notices.removeForScreen(chat!);
    expect(textIn(notices)).toBe('Not saved');
    yield* notices.dismissVisible;
    expect(textIn(notices)).toBeUndefined();
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));

test('still shows a notice when the user returns to the app, and then removes it after a few seconds', () =>
  Effect.gen(function* () {
    const notices = makeNoticeService();
    yield* notices.showNotice('Not changed');
    yield* TestClock.adjust('2 seconds');
    yield* enter('background');
    yield* TestClock.adjust('1 hour');
    yield* enter('active');
    yield* TestClock.adjust('7 seconds');
    expect(textIn(notices)).toBe('Not changed');
    yield* TestClock.adjust('2 seconds');
    expect(textIn(notices)).toBeUndefined();
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));

test('announces every notice, even if several come at once', () =>
  Effect.gen(function* () {
    const notices = makeNoticeService();
    const announced: (string | undefined)[] = [];
    const announce = (added: readonly Notice[]) => Effect.sync(() => announced.push(...added.map(({ text }) => text)));
    yield* Effect.forkChild(forEachValue(notices.announcements, announce), { startImmediately: true });
    const texts = ['Not sent', 'Not saved', 'Copied'];
    for (const text of texts) yield* notices.showNotice(text);
    yield* TestClock.adjust('1 minute');
    expect(announced).toEqual(texts);
  }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise));
