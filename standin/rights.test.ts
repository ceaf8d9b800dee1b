import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { Effect } from '../src/effect';
import * as TaskQuerySyntax from '../src/messages/task/TaskQuerySyntax';
import type { UserInfo } from '../src/messages/user/UserInfo';
import { type OpenedServer, serverAt } from './client';
import { workspaces } from './company/configuration';
import { newId } from './company/newId';
import { startStandin } from './standin';
import { signIn, type TestClient } from './testClient';

const run = Effect.runPromise;
/** Resolves with the type of the response ("done" if it has none), or with the status or message of the failure. */
const outcomeOf = (operation: Effect.Effect<unknown, { readonly message: string }>) =>
  run(
    Effect.match(operation, {
      onFailure: ({ message }) => /\b40\d\b/.exec(message)?.[0] ?? message,
      onSuccess: (value) => (value as { readonly __tpe?: string } | undefined)?.__tpe ?? 'done',
    }),
  );

let server: OpenedServer;
/** Ann leads a team, Tomáš is an administrator, and Petr is not a member of the workspace in which Jana works. */
let ann: TestClient;
let jana: TestClient;
let petr: TestClient;
let tomas: TestClient;
beforeAll(async () => {
  server = await startStandin();
  [ann, jana, petr, tomas] = await Promise.all([
    signIn(server),
    signIn(server, 'jana'),
    signIn(server, 'petr'),
    signIn(server, 'tomas'),
  ]);
});
afterAll(() => server.kill());

const profileOf = async (client: TestClient) => {
  await expect.poll(() => client.messagesOfType('UserProfileUpdate')).not.toHaveLength(0);
  return client.messagesOfType('UserProfileUpdate').at(-1)!.user;
};

test.each<[string, () => readonly [by: TestClient, whom: TestClient], (user: UserInfo) => Partial<UserInfo>, string]>([
  ['lets users change their own name', () => [petr, petr], () => ({ firstName: 'Peter' }), 'UserModifiedSuccessfully'],
  ["does not let agents change a colleague's name", () => [petr, jana], () => ({ firstName: 'Jane' }), 'Unauthorized'],
  [
    'does not let agents change their own workspaces',
    () => [petr, petr],
    () => ({ workspaces: new Set() }),
    'Unauthorized',
  ],
  [
    'does not let agents change their own permissions',
    () => [petr, petr],
    () => ({ permissions: new Set(['Settings']) }),
    'Unauthorized',
  ],
  ['does not let agents change their own skills', () => [petr, petr], () => ({ skills: new Set() }), 'Unauthorized'],
  [
    'does not let team leaders make themselves administrators',
    () => [ann, ann],
    ({ roles }) => ({ roles: new Set([...roles, 'Administrator']) }),
    'Unauthorized',
  ],
  [
    'does not let team leaders deactivate administrators',
    () => [ann, tomas],
    () => ({ deactivated: Date.now() }),
    'Unauthorized',
  ],
  [
    'lets team leaders make a colleague a team leader',
    () => [ann, jana],
    () => ({ roles: new Set(['User', 'TeamLeader']) }),
    'UserModifiedSuccessfully',
  ],
  [
    'lets administrators make a colleague an administrator',
    () => [tomas, jana],
    () => ({ roles: new Set(['User', 'Administrator']) }),
    'UserModifiedSuccessfully',
  ],
])('%s', async (_, parties, change, expected) => {
  const [by, whom] = parties();
  const user = await profileOf(whom);
  expect(await outcomeOf(by.routing.user.modifyUser({ ...user, ...change(user) }))).toBe(expected);
});

test('hides the tasks of a workspace from other users, even if the path names no workspace', async () => {
  const find = async ({ routing }: TestClient, fullText: string) => {
    const page = { query: { ...TaskQuerySyntax.empty, fullText }, count: 9 };
    return (await run(routing.task.queryTasks(undefined, page))).result;
  };
  const [task] = await find(jana, 'order 4802');
  if (task?.tpe.__tpe !== 'ChatTask' || task.tpe.tpe.__tpe !== 'MessengerChat') throw new Error('Not a messenger task');
  expect(await find(petr, 'order 4802')).toEqual([]);
  const { routing, cxId } = petr;
  expect(await run(routing.task.taskDetails(undefined, [task.id]))).toEqual([]);
  const asked = [
    routing.task.editTask(undefined, task.id, [{ __tpe: 'UpdateLabel', label: 'Mine' }]),
    routing.task.commentHistory(undefined, task.id, undefined, 10),
    routing.task.openTaskStream(undefined, cxId, task.id),
    routing.task.assign(task.id, task.due.due),
    routing.task.createTask(undefined, { task: { ...task, id: newId() }, linked: [] }),
    routing.task.createTask(undefined, {
      task: { ...task, id: newId(), workspaceId: workspaces.support.id },
      linked: [task.id],
    }),
    routing.messenger.getReads(task.tpe.tpe.chatRoom),
  ];
  for (const operation of asked) expect(await outcomeOf(operation)).toBe('403');

  const [offer] = await find(await signIn(server, 'jakub'), 'Nabídka kancelářských telefonů');
  expect(await outcomeOf(routing.email.emailConversation(offer!.id))).toBe('403');
});

test('refuses requests about a room from users who are neither members nor invited', async () => {
  const { room } = ann.messagesOfType('UserInvited')[0]!;
  const ask = ({ routing: { messaging } }: TestClient) =>
    Promise.all([messaging.members(room), messaging.unsubscribe(room)].map(outcomeOf));
  expect(await ask(jana)).toEqual(['403', '403']);
  expect(await ask(ann)).toEqual(['done', 'done']);
  expect(await ask(ann)).toEqual(['403', '403']);
});

test('disconnects a user who is deactivated, and refuses their next sign-in', async () => {
  const lucie = await signIn(server, 'lucie');
  const user = await profileOf(lucie);
  await run(ann.routing.user.modifyUser({ ...user, deactivated: Date.now() }));
  expect((await lucie.download(`/user/photo/${user.id}`)).status).toBe(412);
  await expect.poll(lucie.isOpen).toBe(false);
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await expect(signIn(server, 'lucie')).rejects.toThrow('InvalidCredentials');
  log.mockRestore();
});

test('hides the logged requests from pages of other sites, and logs no cookies', async () => {
  const from = (Origin: string) =>
    fetch(`${server.url}/switches/requests`, { headers: { Origin, Cookie: 'a=secret' } });
  const allowed = async (origin: string) => (await from(origin)).headers.get('Access-Control-Allow-Origin');
  expect(await allowed('http://localhost:5173')).toBe('http://localhost:5173');
  expect(await allowed('http://localhost.example.com')).toBeNull();
  await fetch(`${server.url}/auth/reset/a`, { headers: { Cookie: 'a=secret' } });
  expect(JSON.stringify(await serverAt(server.url).requests())).not.toContain('secret');
});
