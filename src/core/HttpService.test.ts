import { v1 } from 'uuid';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Deferred, Effect, Fiber, Redacted } from '../effect';
import { nothing, text } from './Codec';
import { get, post } from './HttpRequest';
import type { Send, TransportFailure } from './HttpRequestFactory';
import type { HttpResponse } from './HttpResponse';
import { makeHttpService } from './HttpService';
import { fromCode } from './HttpStatusCode';
import type { Id } from './Id';
import { forEachValue } from './SourceRef';

const { runPromise, runFork } = Effect;
const servers = ['s1', 's2', 's3'].map((hostName) => ({ hostName, port: 443, secure: true }));
const userId = '00000001-0000-1000-8000-000000000001' as Id<'User'>;
const ccId = '00000001-0000-1000-8000-000000000002' as Id<'CustomerConfig'>;
const password = Redacted.make('welcome');
const ann = { userName: 'ann@example.com', password, userId, ccId };

type Reply = number | 'lost' | Effect.Effect<number | 'lost'>;
/** Creates the client with fake servers. By default, they accept all requests and issue a new token per sign-in. */
const setUp = (reply: (path: string, server: string, token: string | undefined) => Reply | undefined = () => 200) => {
  const sent: string[] = [];
  let tokens = 0;
  const send: Send = ({ hostName }, request) =>
    Effect.gen(function* () {
      const token = request.headers.find(([name]) => name === 'Authorization')?.[1].replace('srp6a token=', '');
      sent.push(`${hostName} ${request.path}${token ? ` ${token}` : ''}`);
      yield* Effect.sleep(1);
      const given = reply(request.path, hostName, token) ?? 200;
      const status = Effect.isEffect(given) ? yield* given : given;
      if (status === 'lost') return yield* Effect.fail<TransportFailure>({ message: 'connection lost' });
      const bodies: Record<string, () => unknown> = {
        '/auth/1': () => ({ s: 'ab', b: 'c0ffee' }),
        '/auth/2': () => ({ token: `t${++tokens}`, ccId, userId }),
      };
      const json = bodies[request.path]?.() ?? 'answer';
      return { status: fromCode(status), body: Effect.succeed(json) } satisfies HttpResponse<unknown>;
    });
  const http = makeHttpService(servers, send);
  return {
    http,
    sent,
    signIns: () => sent.filter((line) => line.includes('/auth/1')).map((line) => line.slice(0, 2)),
    ask: (path: string) => Effect.map(http.request(get(path), nothing, text), ({ status }) => status.code),
  };
};
const outcome = <A, E>(effect: Effect.Effect<A, E>) =>
  runPromise(Effect.match(effect, { onFailure: (e) => e, onSuccess: (a) => a }));

beforeEach(() => {
  for (const level of ['error', 'info'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

test('sends nothing before the user has signed in', async () => {
  const { ask, sent } = setUp();
  expect(await outcome(ask('/task'))).toBe('NoCredentials');
  expect(sent).toEqual([]);
});

test.each(['..', '.', '%2E%2e'])('does not send a path with the segment "%s"', async (name) => {
  const { http, ask, sent } = setUp();
  await runPromise(http.rememberCredentials(ann));
  for (const path of [`/messenger/${name}/send`, `/messenger/${name}?page=1`, `/auth/reset/${name}`]) {
    expect(await outcome(ask(path))).toBe('MaxAttemptsExceeded');
  }
  expect(sent).toEqual([]);
  expect(await outcome(ask('/files/a..b/.c'))).toBe(200);
});

test('signs in once for ten requests with an expired token, and resends each of them', async () => {
  const { http, ask, sent, signIns } = setUp((path, _, token) =>
    path.startsWith('/task') && token === 't1' ? 412 : 200,
  );
  await runPromise(http.login(ann.userName, password));
  await runPromise(http.rememberCredentials(ann));
  const answers = await Promise.all(Array.from({ length: 10 }, (_, i) => outcome(ask(`/task/${i}`))));
  expect(answers).toEqual(Array(10).fill(200));
  expect(signIns()).toEqual(['s1', 's2']);
  expect(sent.filter((line) => line.includes('/task/') && line.startsWith('s2') && line.endsWith('t2'))).toHaveLength(
    10,
  );
});

test('keeps the newer token when an older one is rejected late', async () => {
  const late = Deferred.makeUnsafe<number>();
  const { http, ask, sent, signIns } = setUp((path, _, token) => {
    if (token !== 't1') return 200;
    return path === '/slow' ? Deferred.await(late) : 412;
  });
  await runPromise(http.rememberCredentials(ann));
  const slow = outcome(ask('/slow'));
  await vi.waitFor(() => expect(sent.at(-1)).toContain('/slow'));
  expect(await outcome(ask('/quick'))).toBe(200);
  await runPromise(Deferred.succeed(late, 412));
  expect(await slow).toBe(200);
  expect(signIns()).toHaveLength(2);
});

test('gives up after three lost responses, and signs in to another server before the next request', async () => {
  const { http, ask, sent, signIns } = setUp((path, server) => (path === '/task' && server === 's1' ? 'lost' : 200));
  await runPromise(http.rememberCredentials(ann));
  expect(await outcome(ask('/task'))).toBe('MaxAttemptsExceeded');
  expect(sent.filter((line) => line.startsWith('s1 /task'))).toHaveLength(3);
  expect(await outcome(ask('/task'))).toBe(200);
  expect(signIns()).toEqual(['s1', 's2']);
});

test('an endpoint that never responds causes only one lost-request report and one new sign-in per server', async () => {
  const { http, ask, signIns } = setUp((path) => (path.startsWith('/chat') ? 'lost' : 200));
  await runPromise(http.rememberCredentials(ann));
  const silences = vi.fn();
  runFork(forEachValue(http.lostRequestTimes, (sentAt) => Effect.sync(() => silences(sentAt))));
  const chat = () => ask(`/chat/${v1()}`);
  for (let i = 0; i < 10; i++) expect(await outcome(chat())).toBe('MaxAttemptsExceeded');
  expect(await outcome(ask('/task'))).toBe(200);
  expect(signIns()).toEqual(['s1', 's2', 's3', 's1']);
  expect(silences).toHaveBeenCalledTimes(3);
});

test('moves to the next server each time the verification of a token gets no response', async () => {
  const { http, signIns } = setUp((path) => (path === '/auth/token/verify' ? 'lost' : 200));
  await runPromise(http.rememberCredentials(ann));
  for (let i = 0; i < 5; i++) expect(await outcome(http.token({ verify: true }))).toBe('ServerUnavailable');
  expect(signIns()).toEqual(['s1', 's2', 's3', 's1', 's2']);
});

test('resends a request marked `once` after an expired token, but not after a lost response', async () => {
  const { http, sent } = setUp((path, _, token) => {
    if (path !== '/email/send') return 200;
    return token === 't1' ? 412 : 'lost';
  });
  await runPromise(http.rememberCredentials(ann));
  const request = { ...post('/email/send', 'body'), once: true } as const;
  expect(await outcome(http.request(request, text, nothing))).toBe('MaxAttemptsExceeded');
  expect(sent.filter((line) => line.includes('/email/send'))).toEqual(['s1 /email/send t1', 's2 /email/send t2']);
});

test('gives up after three renewals when the server rejects every new token', async () => {
  const { http, ask, signIns } = setUp((path) => (path === '/task' ? 412 : 200));
  await runPromise(http.rememberCredentials(ann));
  expect(await outcome(ask('/task'))).toBe('TokenExpired');
  expect(signIns()).toHaveLength(4);
});

test('tries each server once when signing in fails, and starts the next sign-in with the second server', async () => {
  const { http, signIns } = setUp((path) => (path === '/auth/1' ? 500 : 200));
  expect(await outcome(http.login(ann.userName, password))).toBe('ServerUnavailable');
  expect(signIns()).toEqual(['s1', 's2', 's3']);
  await outcome(http.login(ann.userName, password));
  expect(signIns()[3]).toBe('s2');
});

test('does not resend a refused password until `allowRefusedCredentials` is called', async () => {
  const { http, ask, signIns } = setUp((path) => (path === '/auth/2' ? 401 : 200));
  await runPromise(http.rememberCredentials(ann));
  expect(await Promise.all([outcome(ask('/a')), outcome(ask('/b'))])).toEqual([
    'InvalidCredentials',
    'InvalidCredentials',
  ]);
  expect(await outcome(ask('/c'))).toBe('InvalidCredentials');
  expect(signIns()).toEqual(['s1']);
  await runPromise(http.allowRefusedCredentials);
  await outcome(ask('/d'));
  expect(signIns()).toHaveLength(2);
});

test('retries a previously accepted password once before reporting it as invalid', async () => {
  const proofs = [200, 401, 200, 401, 401, 401];
  const { http, ask, signIns } = setUp((path, _, token) => {
    if (path === '/auth/2') return proofs.shift();
    return token === 't1' || path === '/b' ? 412 : 200;
  });
  await runPromise(http.login(ann.userName, password));
  await runPromise(http.rememberCredentials(ann));
  expect(await outcome(ask('/a'))).toBe(200);
  expect(await outcome(ask('/b'))).toBe('InvalidCredentials'); // refused twice, so the password must have changed
  expect(signIns()).toHaveLength(5);
  await runPromise(http.allowRefusedCredentials);
  expect(await outcome(ask('/b'))).toBe('InvalidCredentials');
  expect(signIns()).toHaveLength(6);
});

test('shares a sign-in only between callers with the same password', async () => {
  const { http, signIns } = setUp();
  const other = Redacted.make('other');
  await Promise.all([password, Redacted.make('welcome'), other].map((each) => outcome(http.login(ann.userName, each))));
  expect(signIns()).toHaveLength(2);
});

test('fails all waiting requests and keeps no token when the user signs out during a sign-in', async () => {
  const answered = Deferred.makeUnsafe<number>();
  const { http, ask, signIns } = setUp((path) => (path === '/auth/2' ? Deferred.await(answered) : 200));
  await runPromise(http.rememberCredentials(ann));
  const waiting = [outcome(ask('/a')), outcome(ask('/b')), outcome(http.login(ann.userName, password))];
  await vi.waitFor(() => expect(signIns()).toHaveLength(1));
  await runPromise(http.signOut);
  expect(await Promise.all(waiting)).toEqual(Array(3).fill('NoCredentials'));
  await runPromise(Deferred.succeed(answered, 200));
  await runPromise(Effect.sleep(20));
  expect(await outcome(http.token({ verify: false }))).toBe('NoCredentials');
  await runPromise(http.rememberCredentials({ ...ann, userName: 'petr@example.com' }));
  expect(await outcome(ask('/c'))).toBe(200);
});

test('stops the running sign-in and all waiting sign-ins when the user signs out', async () => {
  const answered = Deferred.makeUnsafe<number>();
  const { http, ask, sent, signIns } = setUp((path) => (path === '/auth/1' ? Deferred.await(answered) : 200));
  const mistyped = outcome(http.login(ann.userName, Redacted.make('welcom')));
  await vi.waitFor(() => expect(signIns()).toHaveLength(1));
  await runPromise(http.rememberCredentials(ann));
  const waiting = [mistyped, outcome(ask('/a')), outcome(http.login(ann.userName, password))];
  await runPromise(Effect.sleep(5));
  await runPromise(http.signOut);
  await runPromise(Deferred.succeed(answered, 200));
  expect(await Promise.all(waiting)).toEqual(Array(3).fill('NoCredentials'));
  await runPromise(Effect.sleep(20));
  expect(sent).toEqual(['s1 /auth/1']);
});

test('while the user signs in with a new password, a request waits for the new token', async () => {
  const { http, ask, signIns } = setUp();
  await runPromise(http.rememberCredentials({ ...ann, password: Redacted.make('the old one') }));
  const signingIn = outcome(http.login(ann.userName, password));
  expect(await outcome(ask('/a'))).toBe(200);
  expect(await signingIn).toEqual({ userId, ccId });
  expect(signIns()).toHaveLength(1);
});

test('continues a sign-in on the new servers when the list of servers changes', async () => {
  const answered = Deferred.makeUnsafe<'lost'>();
  const { http, signIns } = setUp((_, server) => (server === 's1' ? Deferred.await(answered) : 'lost'));
  const signingIn = outcome(http.login(ann.userName, password));
  await vi.waitFor(() => expect(signIns()).toHaveLength(1));
  await runPromise(http.useServers([{ hostName: 'x1', port: 443, secure: true }]));
  await runPromise(Deferred.succeed(answered, 'lost'));
  expect(await signingIn).toBe('ServerUnavailable');
  expect(signIns()).toEqual(['s1', 'x1']);
});

test('completes a shared sign-in when one of its callers is interrupted', async () => {
  const answered = Deferred.makeUnsafe<number>();
  const { http, ask, signIns } = setUp((path) => (path === '/auth/2' ? Deferred.await(answered) : 200));
  const impatient = runFork(http.login(ann.userName, password));
  await vi.waitFor(() => expect(signIns()).toHaveLength(1));
  await runPromise(http.rememberCredentials(ann));
  const patient = outcome(ask('/a'));
  await runPromise(Fiber.interrupt(impatient));
  await runPromise(Deferred.succeed(answered, 200));
  expect(await patient).toBe(200);
  expect(signIns()).toHaveLength(1);
});

test('returns a token only after the server has confirmed it, unless `verify` is false', async () => {
  let confirmed = 204;
  const { http, sent } = setUp((path) => (path === '/auth/token/verify' ? confirmed : 200));
  await runPromise(http.rememberCredentials(ann));
  expect(await outcome(http.token({ verify: true }))).toEqual({ server: servers[0], text: 't1' });
  const before = sent.length;
  expect(await outcome(http.token({ verify: false }))).toMatchObject({ text: 't1' });
  expect(sent).toHaveLength(before);
  confirmed = 500;
  expect(await outcome(http.token({ verify: true }))).toBe('TokenExpired');
});

test('sends a request without a token to the next server when the first does not respond', async () => {
  const { http, sent } = setUp((_, server) => (server === 's1' ? 'lost' : 204));
  const reset = http.unauthenticatedRequest(get('/auth/reset/ann%40example.com'), nothing, nothing);
  expect(await outcome(Effect.map(reset, ({ status }) => status.code))).toBe(204);
  expect(sent.map((line) => line.slice(0, 2))).toEqual(['s1', 's2']);
});

test('logs neither passwords nor tokens', async () => {
  const { http, ask } = setUp((path, _, token) => (token === 't1' ? 412 : path === '/task' ? 'lost' : 200));
  await runPromise(http.rememberCredentials(ann));
  await outcome(ask('/task'));
  const lines = JSON.stringify([vi.mocked(console.error).mock.calls, vi.mocked(console.info).mock.calls]);
  expect(lines).toContain('Token has expired');
  expect(lines).not.toMatch(/welcome|srp6a|"t[12]"/);
});

const jana = { ...ann, userName: 'jana@example.com', userId: '00000001-0000-1000-8000-000000000003' as Id<'User'> };
test.each([
  ['counts as possibly successful', 'MaxAttemptsExceeded', 200, undefined],
  ['counts as possibly successful, even if its response is lost', 'MaxAttemptsExceeded', 'lost', undefined],
  ['counts as signed out if another user has signed in since', 'NoCredentials', 'lost', jana],
] as const)('when the user signs out, a running request %s', async (_, end, reply, next) => {
  const answered = Deferred.makeUnsafe<typeof reply>();
  const { http, sent } = setUp((path) => (path === '/send' ? Deferred.await(answered) : 200));
  await runPromise(http.rememberCredentials(ann));
  const late = outcome(http.request({ ...post('/send', 'body'), once: true }, text, nothing));
  await vi.waitFor(() => expect(sent.at(-1)).toContain('/send'));
  await runPromise(http.signOut);
  if (next) await runPromise(http.rememberCredentials(next));
  await runPromise(Deferred.succeed(answered, reply));
  expect(await late).toBe(end);
});
