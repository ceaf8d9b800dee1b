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

/** Calls one operation of a server that gives this answer. */
const ask = async <A>(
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
  ['a task of a workspace', ({ task }) => task.taskDetails(b, [a]), `POST workspace/${b}/task/details`],
  ['a task of none', ({ task }) => task.taskDetails(undefined, [a]), 'POST task/details'],
  ['all task streams', ({ task }) => task.closeTaskStream(a), `DELETE task/stream/${a}/detail/`],
  ['the message first', ({ email }) => email.markRead(a, b), `PUT email/mark-read/${a}/${b}`],
  ['oneself', ({ user }) => user.setAux(undefined, b), `PUT user/aux/${b}`],
  ['a colleague', ({ user }) => user.setAux(a, b), `PUT user/${a}/aux/${b}`],
  [
    'an older page of a private chat',
    ({ messaging }) => messaging.history(room, c, 20),
    `GET messaging/private/${b}/history/${c}?count=20`,
  ],
  [
    'a customer with an odd id',
    ({ messenger }) => messenger.getReads('../a?b' as FacebookPsid),
    'GET messenger/..%2Fa%3Fb/read',
  ],
])('asks at the right address for %s', async (_, operation, expected) => {
  const { method, path } = (await ask(operation)).request;
  expect(`${method} ${path}`).toBe(expected);
});

test('every request about tasks names the same moment of this run', async () => {
  const { request } = await ask(({ task: routing }) => routing.createTask(undefined, { task, linked: [b, c] }));
  const [[first, stamp], second] = (request.body as [unknown, [[string, string], unknown]])[1];
  expect([first, second]).toEqual([b, [c, stamp]]);
  const comment = { __tpe: 'ClientTextContent', content: 'Hi', isPrivate: false } as const;
  const commented = await ask(({ task: routing }) => routing.addComment(undefined, a, [comment, b]));
  expect(commented.request).toMatchObject({ path: `task/${a}/${stamp}/comment`, body: [comment, b] });
});

test.each<
  [string, (routing: HttpRouting) => Effect.Effect<unknown, { readonly message: string }>, number, unknown, unknown]
>([
  ['no contact', ({ addressBook }) => addressBook.getContact(a, b, 'plain'), 204, undefined, { value: undefined }],
  ['no tasks', ({ task }) => task.taskDetails(undefined, []), 204, undefined, { value: [] }],
  ['no files', ({ task }) => task.editTask(undefined, a, []), 204, undefined, { value: new Map() }],
  ['a list without its record', ({ messenger }) => messenger.getReads('a' as FacebookPsid), 204, undefined, 'failed'],
  [
    'a status beside 200',
    ({ user }) => user.cancelInvite(a),
    201,
    undefined,
    { failed: 'Unexpected response: HttpResponse' },
  ],
  ['a status that nobody looks at', ({ call }) => call.release(a), 201, undefined, { value: undefined }],
  ['a page of a proxy', ({ messaging }) => messaging.sendText(room, a, 'Hi'), 200, '<html></html>', 'failed'],
  ['an error that nobody looks at', ({ call }) => call.release(a), 500, undefined, 'failed'],
  [
    'a new user',
    ({ user: routing }) => routing.createUser(user),
    200,
    b,
    { value: { __tpe: 'UserCreatedSuccessfully', userId: b } },
  ],
  ['a taken name', ({ user: routing }) => routing.createUser(user), 409, '', { value: { __tpe: 'UserNameConflict' } }],
  [
    'a changed user',
    ({ user: routing }) => routing.modifyUser(user),
    204,
    undefined,
    { value: { __tpe: 'UserModifiedSuccessfully' } },
  ],
  ['a user changed in another way', ({ user: routing }) => routing.modifyUser(user), 200, user, 'failed'],
  ['an e-mail sent', ({ email: routing }) => routing.sendEmail(undefined, email), 204, undefined, { value: undefined }],
  [
    'an e-mail refused',
    ({ email: routing }) => routing.sendEmail(a, email),
    400,
    { __tpe: 'NoDestination' },
    { value: { __tpe: 'NoDestination' } },
  ],
  ['an e-mail refused without a reason', ({ email: routing }) => routing.sendEmail(a, email), 400, 'no', 'failed'],
])('understands the answer: %s', async (_, operation, status, answer, expected) => {
  const { outcome } = await ask(operation, status, answer);
  if (expected === 'failed') expect(outcome).toHaveProperty('failed');
  else expect(outcome).toEqual(expected);
});

test('what would count twice is sent once, and a lost password is reported without a sign-in', async () => {
  const dial = {
    target: { __tpe: 'E164NumberTarget', number: '+420' as E164 },
    skills: new Set<never>(),
    hashTags: [],
  } as const;
  expect((await ask(({ call }) => call.dial(dial), 200, a)).request).toMatchObject({ once: true, signed: true });
  const reset = await ask(({ user: routing }) => routing.resetPassword('eva/1@example.com'), 202);
  expect(reset).toMatchObject({
    request: { path: 'auth/reset/eva%2F1%40example.com', signed: false },
    outcome: { value: undefined },
  });
});
