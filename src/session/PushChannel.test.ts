import * as TestClock from 'effect/testing/TestClock';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { endOfDay, startOfDay } from '../core/DateTimeUtil';
import { Logger } from '../core/Logger';
import { makeSourceRef } from '../core/SourceRef';
import { makeWebSocketService } from '../core/WebSocketService';
import { Deferred, Effect, Fiber } from '../effect';
import type { CustomerConfigId, CxId } from '../messages/shared/Ids';
import type { WebSocketEvents } from '../platform/WebSocketClient';
import { makeLoggedUser } from '../services/LoggedUser';
import { followDays } from './followDays';
import { initialMainScreenState } from './MainScreenState';
import { keepConnected } from './PushChannel';
import type { SessionContext } from './SessionContext';

const listeners = vi.hoisted(() => new Set<(state: string) => void>());
vi.mock('../platform/AppState', () => ({
  listen: (handler: (state: string) => void) =>
    Effect.sync(() => {
      listeners.add(handler);
      return Effect.sync(() => listeners.delete(handler));
    }),
}));
const comeToFront = () => {
  for (const handler of [...listeners]) handler('active');
};

const error = vi.spyOn(Logger, 'error');
beforeEach(() => {
  for (const level of [error, vi.spyOn(Logger, 'info')]) level.mockImplementation(() => {});
});
afterEach(() => {
  vi.clearAllMocks();
  expect(listeners).toEqual(new Set());
});

const server = { hostName: 'one.example', port: 443, secure: true };
type Answer = Deferred.Deferred<{ server: typeof server; text: string }, 'ServerUnavailable'>;

/** A network where the test answers for tokens and speaks for the sockets. */
const network = () => {
  const tokens: Answer[] = [];
  const sockets: { url: string; on: WebSocketEvents; open: boolean }[] = [];
  const heard: string[] = [];
  const state = makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0));
  const runtime = {
    httpService: {
      token: () =>
        Effect.suspend(() => {
          const answer: Answer = Deferred.makeUnsafe();
          tokens.push(answer);
          return Deferred.await(answer);
        }),
    },
    userStates: { setMarkedUsers: () => Effect.void },
    loggedUser: makeLoggedUser(),
  };
  const openWebSocket = (url: string, _: string, on: WebSocketEvents) =>
    Effect.suspend(() => {
      if (url.endsWith('refused')) return Effect.fail(new Error('The address is not valid'));
      const socket = { url, on, open: true };
      sockets.push(socket);
      const close = Effect.sync(() => {
        socket.open = false;
      });
      return Effect.succeed({ close });
    });
  const hear = ({ __tpe = '' }) => {
    heard.push(__tpe);
    return state.update((held) => ({ ...held, connectionId: __tpe as string as CxId }));
  };
  const connection = keepConnected({ runtime, state } as unknown as SessionContext, hear, () =>
    makeWebSocketService(openWebSocket),
  );
  const answer = (text: string) =>
    Effect.andThen(Deferred.succeed(tokens.at(-1)!, { server, text }), TestClock.adjust(0));
  const connectionId = Effect.map(state.get, (held) => held.connectionId);
  return { tokens, sockets, heard, connection, answer, connectionId };
};
const say = ({ on }: { readonly on: WebSocketEvents }, __tpe: string) =>
  on.message(JSON.stringify({ __tpe, data: {} }));

const run = (test: Effect.Effect<void, unknown>) => Effect.runPromise(Effect.provide(test, TestClock.layer()));

test('a lost connection comes back after five seconds with a new token', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, connection, answer, connectionId } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      yield* answer('a b');
      expect(sockets.map(({ url }) => url)).toEqual(['wss://one.example:443/user/ws/websocket?a=a b']);
      say(sockets[0]!, 'first');
      expect(yield* connectionId).toBe('first');

      sockets[0]!.on.close();
      yield* TestClock.adjust('4999 millis');
      expect([yield* connectionId, tokens.length]).toEqual([undefined, 1]);
      yield* TestClock.adjust('1 millis');
      yield* answer('c');
      expect(sockets.map(({ url }) => url.at(-1))).toEqual(['b', 'c']);
    }),
  ));

test('without a token it tries again every five seconds', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, connection, answer } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      for (const attempt of [1, 2, 3]) {
        expect(tokens).toHaveLength(attempt);
        yield* Deferred.fail(tokens.at(-1)!, 'ServerUnavailable');
        yield* TestClock.adjust('5 seconds');
      }
      expect(error.mock.calls).toEqual(Array(3).fill(['Unable to retrieve HTTP token', 'ServerUnavailable']));
      yield* answer('a');
      expect(sockets).toHaveLength(1);
    }),
  ));

test('nor does it give up when no socket can be made', () =>
  run(
    Effect.gen(function* () {
      const { sockets, connection, answer } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      yield* answer('refused');
      yield* TestClock.adjust('5 seconds');
      yield* answer('a');
      expect(sockets).toHaveLength(1);
    }),
  ));

test('nor when the server says nothing at all', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, connection, answer } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      yield* answer('a');
      yield* TestClock.adjust('1 minute');
      expect([sockets[0]!.open, tokens.length]).toEqual([false, 2]);
      yield* answer('b');
      say(sockets[1]!, 'second');
      yield* TestClock.adjust('1 hour');
      expect([sockets[1]!.open, tokens.length]).toEqual([true, 2]);
    }),
  ));

test('coming to the front connects anew at once, and the connection before has no say any more', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, heard, connection, answer, connectionId } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      yield* answer('a');
      say(sockets[0]!, 'first');
      comeToFront();
      yield* TestClock.adjust(0);
      expect([yield* connectionId, sockets[0]!.open, tokens.length]).toEqual([undefined, false, 2]);
      yield* answer('b');
      say(sockets[1]!, 'second');
      say(sockets[0]!, 'late');
      sockets[0]!.on.close();
      yield* TestClock.adjust('1 minute');
      expect([yield* connectionId, heard, tokens.length]).toEqual(['second', ['first', 'second'], 2]);

      sockets[1]!.on.close();
      yield* TestClock.adjust('1 second');
      comeToFront(); // while it waits to try again
      yield* TestClock.adjust('1 minute');
      expect(tokens).toHaveLength(3);
    }),
  ));

test('after the end nothing is opened, also when a token was on its way', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, connection, answer } = network();
      const waiting = yield* Effect.forkChild(connection, { startImmediately: true });
      yield* Fiber.interrupt(waiting);
      yield* answer('a');
      comeToFront();
      yield* TestClock.adjust('1 minute');
      expect([tokens.length, sockets.length]).toEqual([1, 0]);

      const open = yield* Effect.forkChild(connection, { startImmediately: true });
      yield* answer('b');
      yield* Fiber.interrupt(open);
      expect(sockets[0]!.open).toBe(false);
      sockets[0]!.on.close();
      yield* TestClock.adjust('1 minute');
      expect(tokens).toHaveLength(2);
    }),
  ));

test('the day changes at midnight', () =>
  run(
    Effect.gen(function* () {
      const state = makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0));
      const evening = endOfDay(Date.now()) - 499;
      yield* TestClock.setTime(evening);
      yield* Effect.forkChild(followDays(state), { startImmediately: true });
      expect((yield* state.get).today).toBe(startOfDay(evening));
      yield* TestClock.adjust('1498 millis');
      expect((yield* state.get).today).toBe(startOfDay(evening));
      yield* TestClock.adjust('1 millis');
      expect((yield* state.get).today).toBe(endOfDay(evening) + 1);
    }),
  ));

test('a phone that slept over midnight shows the new day as soon as the app is back', async () => {
  vi.useFakeTimers({ toFake: ['Date'] }); // the timers themselves sleep too
  const state = makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0));
  const following = Effect.runFork(followDays(state));
  const morning = endOfDay(Date.now()) + 8 * 3_600_000;
  vi.setSystemTime(morning);
  comeToFront();
  await new Promise(setImmediate);
  expect(Effect.runSync(state.get).today).toBe(startOfDay(morning));
  await Effect.runPromise(Fiber.interrupt(following));
  vi.useRealTimers();
});
