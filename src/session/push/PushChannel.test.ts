import * as TestClock from 'effect/testing/TestClock';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { untilSettled } from '../../../test/untilSettled';
import { endOfDay, startOfDay } from '../../core/DateTimeUtil';
import { Logger } from '../../core/Logger';
import { pauseBeforeRetry } from '../../core/pause';
import { makeSourceRef, makeTopic } from '../../core/SourceRef';
import { makeWebSocketService } from '../../core/WebSocketService';
import { Clock, Deferred, Effect, Fiber, Result } from '../../effect';
import type { CustomerConfigId, CxId } from '../../messages/shared/Ids';
import type { WebSocketEvents } from '../../platform/WebSocketClient';
import { keepTodayCurrent } from '../keepTodayCurrent';
import { initialMainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import { makePushChannel } from './PushChannel';

type Listener = (state?: string) => void;
const { front, network: networks } = vi.hoisted(() => ({
  front: new Set<Listener>(),
  network: new Set<Listener>(),
}));
const listenIn = (listeners: Set<Listener>) => (handler: Listener) =>
  Effect.sync(() => {
    listeners.add(handler);
    return Effect.sync(() => listeners.delete(handler));
  });
vi.mock('../../platform/AppState', () => ({ listen: (handler: Listener) => listenIn(front)(handler) }));
vi.mock('../../platform/Network', () => ({ listen: (handler: Listener) => listenIn(networks)(handler) }));
const comeToFront = () => {
  for (const handler of [...front]) handler('active');
};
const changeNetwork = () => {
  for (const handler of [...networks]) handler();
};

vi.hoisted(() => vi.spyOn(Math, 'random').mockReturnValue(0)); // pauses are not shortened at random
const error = vi.spyOn(Logger, 'error');
beforeEach(() => {
  for (const level of [error, vi.spyOn(Logger, 'info')]) level.mockImplementation(() => {});
});
afterEach(() => {
  vi.clearAllMocks();
  expect([front.size, networks.size]).toEqual([0, 0]);
});

const server = { hostName: 'one.example', port: 443, secure: true };
type Answer = Deferred.Deferred<{ server: typeof server; text: string }, 'ServerUnavailable'>;

/** A fake network. The test supplies the tokens, and the messages of the sockets. */
const network = () => {
  const tokens: Answer[] = [];
  const sockets: { url: string; on: WebSocketEvents; open: boolean }[] = [];
  const heard: string[] = [];
  const state = makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0));
  const unanswered = makeTopic<number>();
  const runtime = {
    httpService: {
      lostRequestTimes: unanswered.source,
      token: () =>
        Effect.suspend(() => {
          const answer: Answer = Deferred.makeUnsafe();
          tokens.push(answer);
          return Deferred.await(answer);
        }),
    },
    userStates: { setMarkedUsers: () => Effect.void },
  };
  const openWebSocket = (url: string, _: string, on: WebSocketEvents) =>
    Effect.suspend(() => {
      if (url.endsWith('refused')) return Effect.fail(new Error('Invalid URL'));
      const socket = { url, on, open: true };
      sockets.push(socket);
      const close = Effect.sync(() => {
        socket.open = false;
      });
      return Effect.succeed({ close });
    });
  const hear = ({ __tpe = '' }) => {
    heard.push(__tpe);
    return state.update((main) =>
      __tpe === 'all users'
        ? { ...main, usersConnection: main.connectionCount }
        : { ...main, connectionId: __tpe as string as CxId },
    );
  };
  const {
    keepConnected: connection,
    ensureProfilesCurrent,
    reconnect,
  } = makePushChannel({ runtime, state } as unknown as SessionContext, hear, () => makeWebSocketService(openWebSocket));
  const answer = (text: string) =>
    Effect.andThen(Deferred.succeed(tokens.at(-1)!, { server, text }), TestClock.adjust(0));
  const connectionId = Effect.map(state.get, (main) => main.connectionId);
  const isOpen = () => sockets.map(({ open }) => open);
  return {
    tokens,
    sockets,
    heard,
    connection,
    answer,
    connectionId,
    state,
    makeSure: ensureProfilesCurrent,
    reconnect,
    unanswered,
    isOpen,
  };
};
const say = ({ on }: { readonly on: WebSocketEvents }, __tpe: string) =>
  on.message(JSON.stringify({ __tpe, data: {} }));

const run = (test: Effect.Effect<void, unknown>) => Effect.runPromise(Effect.provide(test, TestClock.layer()));

test('reconnects with a new token five seconds after losing the connection', () =>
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

test('retries every five seconds until it gets a token, even if the network changes', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, connection, answer } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      const failFor = (seconds: readonly number[]) =>
        Effect.forEach(seconds, (pause) =>
          Effect.gen(function* () {
            const asked = tokens.length;
            yield* Deferred.fail(tokens.at(-1)!, 'ServerUnavailable');
            yield* TestClock.adjust(pause * 1000 - 1);
            expect(tokens).toHaveLength(asked);
            yield* TestClock.adjust(1);
            expect(tokens).toHaveLength(asked + 1);
          }),
        );
      yield* failFor([5, 5, 5, 5, 5]);
      changeNetwork();
      yield* Effect.promise(untilSettled);
      yield* failFor([5, 5]);
      expect(error.mock.calls).toEqual(Array(7).fill(['Unable to retrieve HTTP token', 'ServerUnavailable']));
      yield* answer('a');
      expect(sockets).toHaveLength(1);
    }),
  ));

test('retries when a socket cannot be opened', () =>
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

test('reconnects when the server never sends anything', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, connection, answer } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      yield* answer('a');
      yield* TestClock.adjust('1 minute');
      expect([sockets[0]!.open, tokens.length]).toEqual([false, 2]);
      yield* answer('b');
      say(sockets[1]!, 'second');
      yield* TestClock.adjust('1 minute');
      expect([sockets[1]!.open, tokens.length]).toEqual([true, 2]);
    }),
  ));

test('reconnects on return to the foreground, and uses the old connection until the new one delivers a message', () =>
  run(
    Effect.gen(function* () {
      const { tokens, sockets, heard, connection, answer, connectionId } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      yield* answer('a');
      say(sockets[0]!, 'first');
      comeToFront();
      yield* TestClock.adjust(0);
      expect([yield* connectionId, sockets[0]!.open, tokens.length]).toEqual(['first', true, 2]);
      yield* answer('b');
      say(sockets[1]!, 'second');
      expect(sockets[0]!.open).toBe(false);
      say(sockets[0]!, 'late');
      sockets[0]!.on.close();
      yield* TestClock.adjust('1 minute');
      expect([yield* connectionId, heard, tokens.length]).toEqual(['second', ['first', 'second'], 2]);

      sockets[1]!.on.close();
      yield* TestClock.adjust('1 second');
      comeToFront(); // during the pause before the next attempt
      yield* TestClock.adjust('1 minute');
      expect(tokens).toHaveLength(3);
    }),
  ));

test.each<[string, seconds: number, speaks: boolean]>([
  ['after five seconds the first two times, and then at once', 5, true],
  ['not if the new connection stays silent', 30, false],
])('uses the known profiles after a reconnect if the server does not send the users again: %s', (_, seconds, speaks) =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      say(net.sockets[0]!, 'all users');
      const ask = Effect.gen(function* () {
        yield* TestClock.adjust('1 minute');
        const asking = yield* Effect.forkChild(Effect.result(net.makeSure), { startImmediately: true });
        yield* Effect.promise(untilSettled);
        yield* net.answer('next');
        if (speaks) say(net.sockets.at(-1)!, 'next');
        yield* Effect.promise(untilSettled);
        return asking;
      });
      for (let time = 0; time < (speaks ? 2 : 1); time++) {
        const asking = yield* ask;
        yield* TestClock.adjust(seconds * 1000 - 1);
        expect(asking.pollUnsafe()).toBeUndefined();
        yield* TestClock.adjust(1);
        expect(asking.pollUnsafe()).toMatchObject({ value: { _tag: speaks ? 'Success' : 'Failure' } });
      }
      if (speaks) expect((yield* ask).pollUnsafe()).toMatchObject({ value: { _tag: 'Success' } });
    }),
  ),
);

test.each(['came late', 'did not come'])(
  'waits for the users after a reconnect even if they %s the last time',
  (what) =>
    run(
      Effect.gen(function* () {
        const net = yield* connected;
        say(net.sockets[0]!, 'all users');
        changeNetwork();
        yield* Effect.promise(untilSettled);
        yield* net.answer('b');
        say(net.sockets[1]!, 'second');
        yield* TestClock.adjust('6 seconds');
        if (what === 'came late') say(net.sockets[1]!, 'all users');

        yield* TestClock.adjust('1 minute');
        const asking = yield* Effect.forkChild(net.makeSure, { startImmediately: true });
        yield* Effect.promise(untilSettled);
        yield* net.answer('c');
        say(net.sockets[2]!, 'third');
        yield* Effect.promise(untilSettled);
        expect(asking.pollUnsafe()).toBeUndefined(); // somebody else may have changed a profile since the last connection
        say(net.sockets[2]!, 'all users');
        yield* Fiber.join(asking);
      }),
    ),
);

test('ends the old connection if the server refuses a second one', () =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      say(net.sockets[0]!, 'all users');
      const replaceRefused = Effect.gen(function* () {
        const old = net.sockets.at(-1)!;
        const tokensBefore = net.tokens.length;
        changeNetwork();
        yield* Effect.promise(untilSettled);
        yield* net.answer('b');
        expect(old.open).toBe(true);
        net.sockets.at(-1)!.on.close();
        yield* Effect.promise(untilSettled);
        expect([old.open, net.tokens.length]).toEqual([false, tokensBefore + 1]);
        old.on.close(); // only now, the server accepts another connection
        yield* Effect.promise(untilSettled);
        yield* net.answer('c');
        expect(net.state.now()).not.toHaveProperty('connectionProblem');
      });
      yield* replaceRefused;
      say(net.sockets[2]!, 'third');
      expect(net.state.now()).toMatchObject({ connectionId: 'third', connectionCount: 2 });

      yield* replaceRefused;
      net.sockets[4]!.on.close();
      yield* TestClock.adjust('5 seconds');
      yield* net.answer('d');
      say(net.sockets[5]!, 'sixth');
      expect(net.state.now()).toMatchObject({ connectionId: 'sixth', connectionCount: 3 });
    }),
  ));

test('keeps a connection that still delivers messages if the new one stays silent', () =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      changeNetwork();
      yield* Effect.promise(untilSettled);
      yield* net.answer('b');
      yield* TestClock.adjust('10 seconds');
      say(net.sockets[0]!, 'first');
      yield* TestClock.adjust('20 seconds');
      expect(net.state.now()).not.toHaveProperty('connectionProblem');
      expect(net.isOpen()).toEqual([true, false]);
    }),
  ));

test('is not shown as offline if the server ends the old connection as soon as the new one opens', () =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      const reopen = Effect.gen(function* () {
        const before = net.sockets.at(-1)!;
        changeNetwork();
        yield* Effect.promise(untilSettled);
        yield* net.answer('next');
        before.on.close();
        yield* Effect.promise(untilSettled);
        expect(yield* net.connectionId).toBe('first');
      });
      yield* reopen;
      say(net.sockets[1]!, 'first');
      yield* Effect.promise(untilSettled);

      yield* reopen;
      yield* TestClock.adjust('5 seconds'); // the new connection never delivers a message
      expect(net.state.now()).toMatchObject({ connectionProblem: 'Offline' });
      expect(yield* net.connectionId).toBeUndefined();
    }),
  ));

type Net = ReturnType<typeof network>;
/** A connection that has been silent for a minute. */
const connected = Effect.gen(function* () {
  const net = network();
  yield* Effect.forkChild(net.connection, { startImmediately: true });
  yield* net.answer('a');
  say(net.sockets[0]!, 'first');
  yield* TestClock.adjust('1 minute');
  return net;
});
const unansweredSince = (seconds: number) => (net: Net) =>
  Effect.flatMap(Clock.currentTimeMillis, (now) => Effect.sync(() => net.unanswered.publish(now - seconds * 1000)));

test.each<[string, (net: Net) => Effect.Effect<void>, string, boolean]>([
  ['after a change of the network', () => Effect.sync(changeNetwork), '0 seconds', true],
  ['after a request without a response', unansweredSince(9), '5 seconds', true],
  ['after two minutes of silence', () => TestClock.adjust('1 minute'), '5 seconds', true],
  ['not if a push message has arrived since the request', unansweredSince(61), '1 minute', false],
  ['not after a shorter silence', () => TestClock.adjust('50 seconds'), '5 seconds', false],
])('reconnects when the connection may be dead: %s', (_, happens, later, anew) =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      yield* happens(net);
      yield* Effect.promise(untilSettled);
      yield* TestClock.adjust(later as '1 minute');
      expect(net.tokens).toHaveLength(anew ? 2 : 1);
      expect(yield* net.connectionId).toBe('first');
      if (!anew) return;
      yield* net.answer('b');
      say(net.sockets[1]!, 'second');
      expect([yield* net.connectionId, net.isOpen()]).toEqual(['second', [false, true]]);
    }),
  ),
);

test.each<[string, what: 'lives' | 'dies' | 'blocks others' | 'is ended', atLeast: number, atMost: number]>([
  ['less and less often if they are alive', 'lives', 6, 8],
  ['less and less often if the server refuses a second connection', 'blocks others', 6, 8],
  ['at a constant rate if they are dead', 'dies', 28, 30],
  ['less and less often if the server ends them after five minutes', 'is ended', 12, 14],
])('replaces silent connections during a quiet hour: %s', (_, what, atLeast, atMost) =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      let before = net.sockets[0]!;
      let openedAt = 0;
      for (let second = 0; second < 3600; second += 5) {
        yield* net.answer('next');
        const now = net.sockets.at(-1)!;
        if (now !== before) {
          if (what === 'blocks others' && before.open) {
            now.open = false;
            now.on.error('');
          } else say(now, 'next');
          yield* Effect.promise(untilSettled);
          if (what === 'dies') before.on.error('');
          before.on.close();
          before = now;
          openedAt = second;
        } else if (what === 'is ended' && second - openedAt === 300) {
          before.on.error('');
          before.on.close();
        }
        yield* TestClock.adjust('5 seconds');
      }
      const { connectionCount } = net.state.now();
      expect(connectionCount).toBeGreaterThanOrEqual(atLeast);
      expect(connectionCount).toBeLessThanOrEqual(atMost);
    }),
  ),
);

test('notices an unreachable service after two minutes of silence, even if the allowed silence is longer by then', () =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      yield* TestClock.adjust('65 seconds');
      yield* net.answer('b');
      say(net.sockets[1]!, 'second');
      yield* TestClock.adjust('2 minutes');
      yield* Deferred.fail(net.tokens.at(-1)!, 'ServerUnavailable');
      yield* TestClock.adjust('5 seconds');
      yield* Deferred.fail(net.tokens.at(-1)!, 'ServerUnavailable');
      yield* Effect.promise(untilSettled);
      expect(net.state.now()).toMatchObject({ connectionProblem: 'Offline' });
    }),
  ));

test('reports a silent connection that cannot be replaced, but uses it until a new one opens', () =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      const [first] = net.sockets as [(typeof net.sockets)[0]];
      const refuse = (failure: string) =>
        Effect.andThen(Deferred.fail(net.tokens.at(-1)!, failure as 'ServerUnavailable'), Effect.promise(untilSettled));
      const doubt = Effect.gen(function* () {
        changeNetwork();
        yield* Effect.promise(untilSettled);
        yield* TestClock.adjust('1 second');
      });
      yield* doubt;
      say(first, 'still');
      yield* refuse('ServerUnavailable');
      expect(net.state.now()).not.toHaveProperty('connectionProblem');

      yield* doubt;
      yield* refuse('ServerUnavailable');
      expect(net.state.now()).toMatchObject({ connectionId: 'still', connectionProblem: 'Offline' });
      const waiting = yield* Effect.forkChild(Effect.flatMap(pauseBeforeRetry(), pauseBeforeRetry), {
        startImmediately: true,
      });
      yield* TestClock.adjust('5 seconds');
      yield* refuse('ServerUnavailable');
      yield* TestClock.adjust('5 seconds');
      say(first, 'again');
      yield* Effect.promise(untilSettled);
      expect(net.state.now()).not.toHaveProperty('connectionProblem');
      expect(waiting.pollUnsafe()).toMatchObject({ value: { count: 0 } }); // failed requests are retried at once

      yield* net.answer('b');
      say(net.sockets[1]!, 'second');
      say(first, 'late');
      expect([net.heard, net.isOpen()]).toEqual([
        ['first', 'still', 'again', 'second'],
        [false, true],
      ]);

      yield* doubt;
      yield* refuse('InvalidCredentials'); // the user is no longer allowed to receive push messages
      expect(net.state.now()).toMatchObject({ connectionProblem: 'LoginRefused' });
      expect([yield* net.connectionId, net.isOpen()]).toEqual([undefined, [false, false]]);
    }),
  ));

test.each([
  ['second', 'all users'],
  ['all users', 'second'],
])('waits until a new connection is up to date, and fails if the app cannot connect: %s, then %s', (...messages) =>
  run(
    Effect.gen(function* () {
      const net = yield* connected;
      const asking = Effect.forkChild(Effect.result(net.makeSure), { startImmediately: true });
      say(net.sockets[0]!, 'all users');
      yield* TestClock.adjust('1 minute');
      const first = yield* asking;
      yield* Effect.promise(untilSettled);
      yield* net.answer('b');
      yield* Effect.promise(untilSettled);
      expect(first.pollUnsafe()).toBeUndefined();
      for (const message of messages) say(net.sockets[1]!, message);
      expect(Result.isSuccess(yield* Fiber.join(first))).toBe(true);
      yield* net.makeSure; // needs no reconnect
      expect(net.tokens).toHaveLength(2);

      yield* TestClock.adjust('1 minute');
      const second = yield* asking;
      yield* Effect.promise(untilSettled);
      yield* Deferred.fail(net.tokens.at(-1)!, 'ServerUnavailable');
      expect(yield* Fiber.join(second)).toMatchObject({ failure: { reason: 'NotArrived' } });

      say(net.sockets[1]!, 'second');
      yield* net.makeSure;
      changeNetwork();
      yield* Effect.promise(untilSettled);
      yield* Deferred.fail(net.tokens.at(-1)!, 'ServerUnavailable');
      yield* Effect.promise(untilSettled);
      expect(yield* Effect.result(net.makeSure)).toMatchObject({ failure: { reason: 'NotArrived' } });
    }),
  ),
);

test('does not wait for a further connection if the server sends the id of a new one last', () =>
  run(
    Effect.gen(function* () {
      const net = network();
      yield* Effect.forkChild(net.connection, { startImmediately: true });
      yield* net.answer('a');
      say(net.sockets[0]!, 'all users');
      const reconnected = yield* Effect.forkChild(net.reconnect, { startImmediately: true });
      yield* Effect.promise(untilSettled);
      say(net.sockets[0]!, 'first');
      yield* Effect.promise(untilSettled);
      expect(reconnected.pollUnsafe()).toBeDefined();
    }),
  ));

test.each<[string, 'ServerUnavailable' | 'InvalidCredentials', string]>([
  ['no server is reachable', 'ServerUnavailable', 'Offline'],
  ['the password was changed', 'InvalidCredentials', 'LoginRefused'],
])('stores why there is no connection: %s', (_, failure, connectionProblem) =>
  run(
    Effect.gen(function* () {
      const { tokens, connection, state } = network();
      yield* Effect.forkChild(connection, { startImmediately: true });
      yield* TestClock.adjust('4 seconds');
      expect(state.now()).not.toHaveProperty('connectionProblem');
      yield* TestClock.adjust('1 second');
      expect(state.now()).toMatchObject({ connectionProblem: 'Offline' });
      yield* Deferred.fail(tokens.at(-1)!, failure as 'ServerUnavailable');
      yield* Effect.promise(untilSettled);
      expect(state.now()).toMatchObject({ connectionProblem });
    }),
  ),
);

test('opens nothing after it was interrupted, even if a token was being requested', () =>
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

test('updates the day at midnight', () =>
  run(
    Effect.gen(function* () {
      const state = makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0));
      const evening = endOfDay(Date.now()) - 499;
      yield* TestClock.setTime(evening);
      yield* Effect.forkChild(keepTodayCurrent(state), { startImmediately: true });
      expect((yield* state.get).today).toBe(startOfDay(evening));
      yield* TestClock.adjust('1498 millis');
      expect((yield* state.get).today).toBe(startOfDay(evening));
      yield* TestClock.adjust('1 millis');
      expect((yield* state.get).today).toBe(endOfDay(evening) + 1);
    }),
  ));

test('updates the day as soon as the app returns to the foreground', async () => {
  vi.useFakeTimers({ toFake: ['Date'] }); // timers do not fire while a phone sleeps, so only the date moves on
  const state = makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0));
  const following = Effect.runFork(keepTodayCurrent(state));
  const morning = endOfDay(Date.now()) + 8 * 3_600_000;
  vi.setSystemTime(morning);
  comeToFront();
  await untilSettled();
  expect(Effect.runSync(state.get).today).toBe(startOfDay(morning));
  await Effect.runPromise(Fiber.interrupt(following));
  vi.useRealTimers();
});
