import { createHash, randomBytes } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { srpGroup } from '../src/core/srpGroup';
import type { WorkspaceConfig } from '../src/messages/workspace/WorkspaceConfig';
import { type OpenedServer, openServer } from './client';
import { workspaces } from './company/configuration';
import { startStandin } from './standin';

let server: OpenedServer;
let token: string;
beforeAll(async () => {
  server = await startStandin();
  token = (await signIn(server)).token;
});
afterAll(() => server.kill());

type Headers = Record<string, string>;
const json = { 'Content-Type': 'application/json; charset=utf-8' };
const signed = (by = token): Headers => ({
  Authorization: `srp6a token=${by}`,
  'x-quelvan-protocol-version': '2',
});

const ask = async (at: OpenedServer, method: string, path: string, headers: Headers = {}, body?: string | Buffer) => {
  const answer = await fetch(at.url + path, { method, headers, ...(body !== undefined && { body: body as string }) });
  return { status: answer.status, text: await answer.text() };
};
const post = (at: OpenedServer, path: string, body: object, headers: Headers = {}) =>
  ask(at, 'POST', path, { ...json, ...headers }, JSON.stringify(body));

const sha256 = (text: string) => createHash('sha256').update(text, 'utf8').digest('hex');
const power = (base: bigint, exponent: bigint): bigint => {
  if (exponent === 0n) return 1n;
  const half = power((base * base) % srpGroup.N, exponent / 2n);
  return exponent % 2n === 0n ? half : (half * base) % srpGroup.N;
};

/** Signs in like a client. Returns the second response, with the salt and the proof. */
const sendProof = async (at: OpenedServer, userName: string, password: string) => {
  const { N, g, k } = srpGroup;
  const a = BigInt(`0x${randomBytes(32).toString('hex')}`);
  const A = power(g, a).toString(16);
  const first = await post(at, '/auth/1', { userName, A });
  const { s, b } = JSON.parse(first.text) as { s: string; b: string };
  const B = BigInt(`0x${b}`);
  const x = BigInt(`0x${sha256((s + sha256(`${userName}:${password}`)).toUpperCase())}`) % N;
  const u = BigInt(`0x${sha256(A + B.toString(16))}`);
  const base = (((B - k * power(g, x)) % N) + N) % N;
  const M1 = sha256(A + b + power(base, a + u * x).toString(16));
  return { salt: s, proof: { M1, A }, ...(await post(at, '/auth/2', { M1, A })) };
};
const signIn = async (at: OpenedServer, userName = 'ann@example.com') =>
  JSON.parse((await sendProof(at, userName, 'welcome')).text) as { token: string; ccId: string; userId: string };

test('returns a token for the right password, and accepts tokens only on the server that issued them', async () => {
  const id = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;
  expect(await signIn(server, 'petr@example.com')).toEqual({
    token: expect.stringMatching(/^[\w-]{43}$/),
    ccId: expect.stringMatching(id),
    userId: expect.stringMatching(id),
  });
  expect(await ask(server, 'GET', '/auth/token/verify', signed())).toEqual({ status: 204, text: '' });

  const other = await openServer({ beside: server });
  expect((await ask(other, 'GET', '/auth/token/verify', signed())).status).toBe(412);
  expect((await signIn(other)).userId).toBe((await signIn(server)).userId);
  await other.kill();
  await expect(ask(other, 'GET', '/auth/token/verify')).rejects.toThrow();
});

test('refuses a wrong password and an unknown user in the same way', async () => {
  const wrong = await sendProof(server, 'ann@example.com', 'Welcome');
  const stranger = await sendProof(server, 'nobody@example.com', 'welcome');
  expect(wrong.status).toBe(401);
  expect(stranger).toEqual({ ...wrong, salt: expect.stringMatching(/^[0-9a-f]{64}$/), proof: expect.anything() });
  expect((await sendProof(server, 'nobody@example.com', 'welcome')).salt).toBe(stranger.salt);
});

test('accepts each proof only once', async () => {
  const { status, proof } = await sendProof(server, 'ann@example.com', 'welcome');
  expect([status, (await post(server, '/auth/2', proof)).status]).toEqual([200, 401]);
});

const someId = '00000000-0000-1000-8000-000000000000';
const query = {
  seq: 1,
  createdBy: [],
  taskQueryTypes: [],
  completed: 'Others',
  subscribed: 'All',
  subscribedBy: [],
};

test.each<[number, string, string, string, Headers?, (string | object)?]>([
  [
    400,
    'an A that reveals the session key',
    'POST',
    '/auth/1',
    json,
    { userName: 'ann@example.com', A: srpGroup.N.toString(16) },
  ],
  [400, 'an A that is not a number', 'POST', '/auth/1', json, { userName: 'ann@example.com', A: 'xyz' }],
  [400, 'a body that is not JSON', 'POST', '/auth/1', json, '{'],
  [400, 'a body without a required key', 'POST', '/auth/1', json, { A: '1' }],
  [
    415,
    'JSON with another Content-Type',
    'POST',
    '/auth/1',
    { 'Content-Type': 'text/plain' },
    { userName: 'a', A: '1' },
  ],
  [405, 'a method that the path does not support', 'GET', '/auth/1'],
  [404, 'an unknown path', 'GET', '/auth/3'],
  [404, 'a number of more than 64 bits', 'GET', `/task/${someId}/1/comment/history/9223372036854775808/10`],
  [401, 'no token', 'GET', '/auth/token/verify', { 'x-quelvan-protocol-version': '2' }],
  [412, 'an unknown token', 'GET', '/auth/token/verify', signed('stranger')],
  [400, 'no protocol version', 'GET', '/auth/token/verify', { 'x-quelvan-protocol-version': '' }],
  [404, 'an unknown workspace', 'GET', `/workspace/${someId}/auth/token/verify`],
  [204, 'a password reset for an unknown address', 'GET', '/auth/reset/nobody%40example.com'],
])('returns %i for %s', async (status, _, method, path, headers = {}, body) => {
  const text = typeof body === 'object' ? JSON.stringify(body) : body;
  const answer = await ask(server, method, path, { ...(status === 401 ? {} : signed()), ...headers }, text);
  expect(answer.status).toBe(status);
});

test('returns no task twice across all pages of a query, and orders the tasks by due time', async () => {
  const seen: { id: string; due: { due: string } }[] = [];
  const sizes: number[] = [];
  let body: object = { query, count: 35 };
  for (;;) {
    const { text } = await post(server, '/task/query', body, signed());
    const page = JSON.parse(text);
    seen.push(...page.result);
    sizes.push(page.result.length);
    if (!('next' in page)) break;
    body = { page: page.next, count: 35 };
  }
  expect(sizes.slice(0, -1)).toEqual(sizes.slice(1).map(() => 35));
  expect(new Set(seen.map(({ id }) => id)).size).toBe(seen.length);
  expect(seen).toEqual([...seen].sort((a, b) => Number(a.due.due) - Number(b.due.due)));
  expect((await post(server, '/task/query', { page: 'QUJD', count: 4 }, signed())).status).toBe(400);
});

test('finds only tasks that match the query, and no tasks of other workspaces', async () => {
  const { userId } = await signIn(server, 'petr@example.com');
  const find = async (workspace: WorkspaceConfig, fullText: string) => {
    const path = `/workspace/${workspace.id}/task/query`;
    const { text } = await post(
      server,
      path,
      { query: { ...query, assignedTo: [userId], fullText }, count: 10 },
      signed(),
    );
    return JSON.parse(text).result.map(({ label }: { label: string }) => label);
  };
  expect(await find(workspaces.support, 'vesela MORAVA')).toEqual(['Replace the router at Hotel Morava']);
  expect(await find(workspaces.care, 'vesela MORAVA')).toEqual([]);
  expect(await find(workspaces.support, 'router Ivana')).toHaveLength(1); // Ivana is the customer
});

test('returns an uploaded file unchanged, and refuses an upload to an unknown file space', async () => {
  const content = randomBytes(100_000);
  const headers = {
    Authorization: `srp6a token=${token}`,
    'Content-Disposition': `attachment; filename="_.pdf"; filename*=UTF-8''%C5%A1.pdf`,
    'Content-Type': 'application/pdf',
    'x-quelvan-file-space': 'eyJfX3RwZSI6IlRhc2tDb21tZW50In0=',
  };
  const upload = '/file-upload/upload/00000000-0000-1000-8000-000000000000';
  const stored = await ask(server, 'POST', upload, headers, content);
  expect(stored.status).toBe(200);

  const answer = await fetch(`${server.url}/task/file/${JSON.parse(stored.text)}/stream`, { headers: signed() });
  expect(answer.headers.get('content-type')).toBe('application/pdf');
  expect(Buffer.from(await answer.arrayBuffer()).equals(content)).toBe(true);

  const nowhere = { ...headers, 'x-quelvan-file-space': 'TaskComment' };
  expect((await ask(server, 'POST', upload, nowhere, content)).status).toBe(400);
});

/** Opens a push connection and returns its events in order: messages, the status of a refusal, and "closed". */
const recordPushEvents = (path: string, at = server) => {
  const events: string[] = [];
  const socket = new WebSocket(at.url.replace('http', 'ws') + path, 'quelvan.main');
  socket.on('message', (data) => events.push(String(data)));
  socket.on('unexpected-response', (_, { statusCode }) => {
    events.push(String(statusCode));
    socket.terminate();
  });
  socket.on('error', () => {});
  socket.on('close', () => events.push('closed'));
  return events;
};

test('sends a push connection its id first, and lets tests send raw frames and cut the connection', async () => {
  const quiet = await openServer({ beside: server });
  const { token: a } = await signIn(quiet);
  const connections = [
    recordPushEvents(`/user/ws?a=${a}`, quiet),
    recordPushEvents(`/user/ws/websocket?a=${a}`, quiet),
  ];
  await expect.poll(() => connections.flat().length).toBe(2);
  await quiet.sendFrame('{broken');
  await quiet.cutSockets();
  const events = [
    expect.stringMatching(/^\{"__tpe":"ConnectionId","data":\{"cxId":"[0-9a-f-]{36}"\}\}$/),
    '{broken',
    'closed',
  ];
  await expect.poll(() => connections).toEqual([events, events]);
  await quiet.kill();
});

test.each([
  ['401', '/user/ws'],
  ['412', '/user/ws?a=stranger'],
  ['404', '/user/other?a=stranger'],
])('returns %s for a push connection to %s', async (status, path) => {
  const events = recordPushEvents(path);
  await expect.poll(() => events).toEqual([status, 'closed']);
});

test('simulates as many refused, lost, unanswered, held and slow requests as specified', async () => {
  const flaky = await openServer({ beside: server, fresh: true });
  const headers = signed((await signIn(flaky)).token);
  const verify = (options?: RequestInit) =>
    fetch(`${flaky.url}/auth/token/verify`, { headers, ...options }).then(
      ({ status }) => status,
      ({ name }) => name,
    );
  const before = (await flaky.requests()).length;
  await flaky.simulateFault({ path: 'verify$', fault: { status: 500 }, times: 2 });
  await flaky.simulateFault({ path: 'verify$', fault: 'lost' });
  await flaky.simulateFault({ path: 'verify$', fault: 'never' });
  await flaky.simulateFault({ path: 'verify$', fault: 'held' });
  expect([await verify(), await verify(), await verify(), await verify({ signal: AbortSignal.timeout(200) })]).toEqual([
    500,
    500,
    'TypeError',
    'TimeoutError',
  ]);
  const arrived: unknown[] = [];
  const waiting = verify().then((status) => arrived.push(['held', status]));
  await expect.poll(flaky.requests).toHaveLength(before + 5);
  arrived.push(['next', await verify()]);
  await flaky.release();
  await waiting;
  expect(arrived).toEqual([
    ['next', 204],
    ['held', 204],
  ]);

  await flaky.simulateFault({ path: 'verify$', fault: 'slow' });
  const slow = verify();
  await expect.poll(flaky.requests).toHaveLength(before + 7);
  await flaky.expireTokens();
  expect(await verify()).toBe(412);
  await flaky.release();
  expect(await slow).toBe(412); // a slow request is handled only after its release, and its token has expired by then

  const requests = (await flaky.requests()).filter(({ path }) => path === '/auth/token/verify');
  expect(requests).toHaveLength(8);
  expect(requests[0]).toMatchObject({ method: 'GET', headers: { authorization: 'srp6a token=' } });
  await flaky.kill();
});
