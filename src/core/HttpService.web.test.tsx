import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openServer } from '../../standin/client';
import { Effect, Fiber, Redacted } from '../effect';
import { json, nothing } from './Codec';
import { get } from './HttpRequest';
import { makeHttpService } from './HttpService';

const { runPromise } = Effect;
const outcome = <A, E>(effect: Effect.Effect<A, E>) =>
  runPromise(Effect.match(effect, { onFailure: (failure) => failure, onSuccess: (value) => value }));
type Server = Awaited<ReturnType<typeof openServer>>;
const annAt = (...servers: Server[]) => {
  const http = makeHttpService(servers);
  const password = Redacted.make('welcome');
  const signIn = Effect.gen(function* () {
    const ids = yield* http.login('ann@example.com', password);
    yield* http.rememberCredentials({ userName: 'ann@example.com', password, ...ids });
    return ids;
  });
  const ask = Effect.map(http.request(get('/auth/token/verify'), nothing, json), ({ status }) => status.code);
  return { http, signIn, ask };
};
const count = async (server: Server, path: string) =>
  (await server.requests()).filter((request) => request.path.startsWith(path)).length;

let server: Server;
beforeAll(() => {
  for (const level of ['error', 'info'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
beforeEach(async () => {
  server = await openServer();
  return () => server.kill();
});
afterAll(() => vi.restoreAllMocks());

test('signs in only with the right password', async () => {
  const { http, signIn, ask } = annAt(server);
  expect(await outcome(http.login('ann@example.com', Redacted.make('Welcome')))).toBe('InvalidCredentials');
  expect(await outcome(http.login('nobody@example.com', Redacted.make('welcome')))).toBe('InvalidCredentials');
  expect(await outcome(signIn)).toHaveProperty('userId');
  expect(await outcome(ask)).toBe(204);
});

test('renews an expired token once for ten simultaneous requests', async () => {
  const { signIn, ask } = annAt(server);
  await runPromise(signIn);
  await server.expireTokens();
  expect(await Promise.all(Array.from({ length: 10 }, () => outcome(ask)))).toEqual(Array(10).fill(204));
  expect(await count(server, '/auth/1')).toBe(2);
});

test('moves to the next server when one goes down', async () => {
  const first = await openServer();
  const { signIn, ask } = annAt(first, server);
  await runPromise(signIn);
  expect(await outcome(ask)).toBe(204);
  await first.kill();
  expect(await outcome(ask)).toBe('MaxAttemptsExceeded');
  expect(await outcome(ask)).toBe(204);
  expect(await count(server, '/auth/1')).toBe(1);
});

test('stays signed out when the user signs out during a sign-in', async () => {
  const { http, signIn, ask } = annAt(server);
  await server.simulateFault({ path: '/auth/2', fault: 'held' });
  const signingIn = outcome(signIn);
  await vi.waitFor(async () => expect(await count(server, '/auth/2')).toBe(1));
  await runPromise(http.signOut);
  await server.release();
  expect(await signingIn).toBe('NoCredentials');
  expect(await outcome(ask)).toBe('NoCredentials');
});

test('sends the next request normally after one was interrupted', async () => {
  const { signIn, ask } = annAt(server);
  await runPromise(signIn);
  await server.simulateFault({ path: '/auth/token/verify', fault: 'never' });
  const fiber = Effect.runFork(ask);
  await vi.waitFor(async () => expect(await count(server, '/auth/token')).toBe(1));
  await runPromise(Fiber.interrupt(fiber));
  expect(await outcome(ask)).toBe(204);
});
