import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { withJsonBody } from '../../core/HttpRequest';
import { readBody } from '../../core/HttpResponse';
import type { HttpService } from '../../core/HttpService';
import { fromCode } from '../../core/HttpStatusCode';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import type { MailSendRequest } from '../../messages/email/MailSendRequest';
import type { E164, FacebookPsid } from '../../messages/shared/Ids';
import { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { UserInfo } from '../../messages/user/UserInfo';
import { type HttpRouting, makeHttpRouting } from './Routing';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`) as [Id<never>, Id<never>, Id<never>];
const room = { __tpe: 'UserPrivateRoom', from: a, to: b } as const;
const user = read(UserInfo, {
  ...{ id: a, userName: 'eva', firstName: 'Eva', lastName: 'Malá' },
  ...{ memberOf: [], skills: [], roles: [], permissions: [] },
});
const task = read(ClientUserTask, {
  ...{ id: a, label: 'Call Eve', owner: { __tpe: 'Anonymous' }, assignee: { __tpe: 'UnAssigned' } },
  ...{ due: { due: 5 }, tpe: { __tpe: 'ManualTask' } },
});
const email: MailSendRequest = {
  ...{ from: 'eva@example.com' as MailSendRequest['from'], gw: a, plaintextBody: '', subject: 'Tea' },
  ...{ to: [], cc: [], bcc: [], attachments: [], locale: 'en', addSignature: false, mailAttachments: [] },
};
const dial = {
  target: { __tpe: 'E164NumberTarget', number: '+420' as E164 },
  skills: new Set<never>(),
  hashTags: [],
} as const;

/** Runs an operation against a server that gives this response. Returns the outcome and the request that was sent. */
const runOperation = async <A>(
  operation: (routing: HttpRouting) => Effect.Effect<A, { readonly message: string }>,
  status = 204,
  answer?: unknown,
) => {
  const sent: { method: string; path: string; body?: unknown; once?: true; signed: boolean }[] = [];
  const send =
    (signed: boolean): HttpService['request'] =>
    (request, body, codec) => {
      const { method, path, once } = request;
      const json = withJsonBody(request, body) as { body?: unknown };
      sent.push({ method, path, signed, ...('body' in json && { body: json.body }), ...(once && { once }) });
      return Effect.succeed(readBody({ status: fromCode(status), body: Effect.succeed(answer) }, codec));
    };
  const http = { request: send(true), unauthenticatedRequest: send(false) } as unknown as HttpService;
  const outcome = await Effect.runPromise(
    Effect.match(operation(makeHttpRouting(http)), {
      onFailure: ({ message }) => ({ failed: message.replace(/\(.*/, '') }),
      onSuccess: (value) => ({ value }),
    }),
  );
  return { outcome, request: sent[0]! };
};

test.each<[string, (routing: HttpRouting) => Effect.Effect<unknown, { readonly message: string }>, string]>([
  ['a task in a workspace', ({ task }) => task.taskDetails(b, [a]), `POST workspace/${b}/task/details`],
  ['a task outside workspaces', ({ task }) => task.taskDetails(undefined, [a]), 'POST task/details'],
  ['closing all task streams', ({ task }) => task.closeTaskStream(a), `DELETE task/stream/${a}/detail/`],
  ['marking an e-mail as read', ({ email }) => email.markRead(a, b), `PUT email/mark-read/${a}/${b}`],
  ["the signed-in user's state", ({ user }) => user.setAux(undefined, b), `PUT user/aux/${b}`],
  ["a colleague's state", ({ user }) => user.setAux(a, b), `PUT user/${a}/aux/${b}`],
  [
    'an older page of a private chat',
    ({ messaging }) => messaging.history(room, c, 20),
    `GET messaging/private/${b}/history/${c}?count=20`,
  ],
  [
    'a customer id with special characters',
    ({ messenger }) => messenger.getReads('../a?b' as FacebookPsid),
    'GET messenger/..%2Fa%3Fb/read',
  ],
])('uses the right method and path for %s', async (_, operation, expected) => {
  const { method, path } = (await runOperation(operation)).request;
  expect(`${method} ${path}`).toBe(expected);
});

test('sends the same client timestamp in different task requests', async () => {
  const { request } = await runOperation(({ task: routing }) =>
    routing.createTask(undefined, { task, linked: [b, c] }),
  );
  const [[first, stamp], second] = (request.body as [unknown, [[string, string], unknown]])[1];
  expect([first, second]).toEqual([b, [c, stamp]]);
  const comment = { __tpe: 'ClientTextContent', content: 'Hi', isPrivate: false } as const;
  const commented = await runOperation(({ task: routing }) => routing.addComment(undefined, a, [comment, b]));
  expect(commented.request).toMatchObject({ path: `task/${a}/${stamp}/comment`, body: [comment, b] });
});

test.each<
  [string, (routing: HttpRouting) => Effect.Effect<unknown, { readonly message: string }>, number, unknown, unknown]
>([
  [
    'a missing contact',
    ({ addressBook }) => addressBook.getContact(a, b, 'plain'),
    204,
    undefined,
    { value: undefined },
  ],
  ['an empty list of tasks', ({ task }) => task.taskDetails(undefined, []), 204, undefined, { value: [] }],
  [
    'an empty page of tasks',
    ({ addressBook }) => addressBook.taskHistory(a, b, { query: { withRelated: true }, count: 50 }),
    200,
    '',
    { value: { result: [] } },
  ],
  ['an empty map of files', ({ task }) => task.editTask(undefined, a, []), 204, undefined, { value: new Map() }],
  ['a missing record', ({ messenger }) => messenger.getReads('a' as FacebookPsid), 204, undefined, 'failed'],
  [
    'an unexpected 2xx status',
    ({ user }) => user.cancelInvite(a),
    201,
    undefined,
    { failed: 'Unexpected response: HttpResponse' },
  ],
  ['any 2xx status where it does not matter', ({ call }) => call.release(a), 201, undefined, { value: undefined }],
  ['a call that is reported as created', ({ call }) => call.dial(dial), 201, a, { value: a }],
  ['a state that will change soon', ({ user }) => user.setAux(undefined, b), 202, undefined, { value: undefined }],
  ['an HTML page from a proxy', ({ messaging }) => messaging.sendText(room, a, 'Hi'), 200, '<html></html>', 'failed'],
  ['an error status where any 2xx is accepted', ({ call }) => call.release(a), 500, undefined, 'failed'],
  [
    'a created user',
    ({ user: routing }) => routing.createUser(user),
    200,
    b,
    { value: { __tpe: 'UserCreatedSuccessfully', userId: b } },
  ],
  [
    'a user name that is taken',
    ({ user: routing }) => routing.createUser(user),
    409,
    '',
    { value: { __tpe: 'UserNameConflict' } },
  ],
  [
    'a modified user',
    ({ user: routing }) => routing.modifyUser(user),
    204,
    undefined,
    { value: { __tpe: 'UserModifiedSuccessfully' } },
  ],
  ['a modified user with an unexpected status', ({ user: routing }) => routing.modifyUser(user), 200, user, 'failed'],
  ['a sent e-mail', ({ email: routing }) => routing.sendEmail(undefined, email), 204, undefined, { value: undefined }],
  [
    'a rejected e-mail',
    ({ email: routing }) => routing.sendEmail(a, email),
    400,
    { __tpe: 'NoDestination' },
    { value: { __tpe: 'NoDestination' } },
  ],
  [
    'a rejected e-mail without a valid reason',
    ({ email: routing }) => routing.sendEmail(a, email),
    400,
    'no',
    'failed',
  ],
])('interprets the response: %s', async (_, operation, status, answer, expected) => {
  const { outcome } = await runOperation(operation, status, answer);
  if (expected === 'failed') expect(outcome).toHaveProperty('failed');
  else expect(outcome).toEqual(expected);
});

test('subscribes to tasks without retrying, since a retry could replace a newer subscription', async () => {
  const { request } = await runOperation(({ task }) => task.monitorTask(undefined, a, TaskQuerySyntax.empty));
  expect(request).toMatchObject({ path: `task/monitor/${a}`, once: true });
});

test('sends a dial request only once, and a password reset without a token', async () => {
  expect((await runOperation(({ call }) => call.dial(dial), 200, a)).request).toMatchObject({
    once: true,
    signed: true,
  });
  const reset = await runOperation(({ user: routing }) => routing.resetPassword('eva/1@example.com'), 202);
  expect(reset).toMatchObject({
    request: { path: 'auth/reset/eva%2F1%40example.com', signed: false },
    outcome: { value: undefined },
  });
});
