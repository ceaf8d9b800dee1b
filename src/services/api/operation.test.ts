import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Send } from '../../core/HttpRequestFactory';
import { type HttpService, makeHttpService } from '../../core/HttpService';
import { fromCode } from '../../core/HttpStatusCode';
import type { Id } from '../../core/Id';
import { Effect, Redacted } from '../../effect';
import { type HttpRouting, makeHttpRouting } from './Routing';

const id = (n: number) => `0000000${n}-0000-1000-8000-000000000000` as Id<never>;
const [me, eva, taskId, ccId] = [id(1), id(2), id(3), id(4)];
const value = { userId: me, __tpe: 'Assigned' };
const taskWith = (fields: object) => ({
  ...{ id: taskId, label: 'Call Eve', owner: { __tpe: 'Anonymous' }, assignee: { __tpe: 'UnAssigned' } },
  ...{ due: { due: 5 }, tpe: { __tpe: 'ManualTask' }, ...fields },
});

beforeEach(() => {
  for (const level of ['error', 'info'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

/**
 * Runs an operation against a fake server that gives these responses in turn. Requests for the task itself always get
 * `task`. Resolves with the outcome and the number of unused responses.
 */
const outcomeOf = async (
  operation: (routing: HttpRouting) => Effect.Effect<unknown, { readonly reason: string }>,
  answers: readonly (number | 'lost' | 'offline')[],
  task: object = {},
) => {
  const left = [...answers];
  const bodies: Readonly<Record<string, unknown>> = {
    '/auth/1': { s: 'ab', b: 'c0ffee' },
    '/auth/2': { token: 't', ccId, userId: me },
    'task/details': [taskWith(task)],
  };
  const send: Send = (_, { path }) =>
    Effect.suspend(() => {
      const status = path in bodies ? 200 : left.shift();
      return typeof status === 'number'
        ? Effect.succeed({ status: fromCode(status), body: Effect.succeed(bodies[path] ?? '<html>') })
        : Effect.fail({ message: 'lost', isUnsent: status === 'offline' });
    });
  const http = makeHttpService([{ hostName: 'host', port: 443, secure: true }], send);
  await Effect.runPromise(
    http.rememberCredentials({ userName: 'ann', password: Redacted.make('x'), userId: me, ccId }),
  );
  const outcome = await Effect.runPromise(
    Effect.match(operation(makeHttpRouting(http)), { onFailure: ({ reason }) => reason, onSuccess: () => 'done' }),
  );
  return [outcome, left.length];
};

const complete = ({ task }: HttpRouting) => task.completeTask(undefined, taskId, { hashTags: new Set() });
const assign = ({ task }: HttpRouting) => task.assign(taskId, 5);
const offer = ({ task }: HttpRouting) => task.offer(taskId, 5);
const closed = { result: [5, { __tpe: 'Completed', cancelled: false, hashTag: [] }] };

test.each<[string, ...Parameters<typeof outcomeOf>, expected: string]>([
  ['the retry is rejected, and the task is closed', complete, ['lost', 409], closed, 'done'],
  ['the retry is rejected, and the task is assigned to the user', assign, ['lost', 409], { assignee: value }, 'done'],
  [
    'the retry is rejected, and the task is assigned to a colleague',
    assign,
    ['lost', 409],
    { assignee: { ...value, userId: eva } },
    'Overtaken',
  ],
  [
    'the retry is rejected, and the task is offered',
    offer,
    ['lost', 409],
    { assignee: { __tpe: 'Offered', by: me } },
    'done',
  ],
  ['the retry is forbidden, and the task is assigned to the user', assign, ['lost', 403], { assignee: value }, 'done'],
  ['the retry is a bad request, and the task is closed', complete, ['lost', 400], closed, 'done'],
  ['a proxy responds to the retry, and the task is closed', complete, ['lost', 200], closed, 'done'],
  [
    'all responses are lost, and the command took effect',
    assign,
    ['lost', 'lost', 'lost'],
    { assignee: value },
    'done',
  ],
  ['all responses are lost, and the command had no effect', complete, ['lost', 'lost', 'lost'], {}, 'Unanswered'],
  ['the device is offline', complete, ['offline', 'offline', 'offline'], {}, 'NotArrived'],
  ['the device goes offline after the first attempt', complete, ['lost', 'offline', 'offline'], {}, 'Unanswered'],
  ['the first attempt is rejected', assign, [409], { assignee: value }, 'Overtaken'],
  ['the retry finds that the call has ended', ({ call }) => call.release(taskId), ['lost', 404], {}, 'done'],
  ['the call never existed', ({ call }) => call.release(taskId), [404], {}, 'Overtaken'],
  ['the retry finds that the invitation is cancelled', ({ user }) => user.cancelInvite(eva), ['lost', 404], {}, 'done'],
])('reports whether a command took effect: %s', async (_, operation, answers, task, expected) => {
  expect(await outcomeOf(operation, answers, task)).toEqual([expected, 0]);
});

test.each<[string, Parameters<typeof outcomeOf>[0]]>([
  ['an aux state', ({ user }) => user.setAux(undefined, eva)],
  ['a workspace', ({ user }) => user.setWorkspace(eva, taskId)],
  ['an edit of a task', ({ task }) => task.editTask(undefined, taskId, [])],
  ['a request to join calls', ({ call }) => call.join(taskId, eva)],
])('does not resend %s, since that could undo newer changes', async (_, operation) => {
  expect(await outcomeOf(operation, ['lost', 204])).toEqual(['Unanswered', 1]);
});

test('stores user input on the device before sending it', async () => {
  const done: string[] = [];
  const request = () =>
    Effect.flatMap(
      Effect.sync(() => done.push('sent')),
      () => Effect.fail('MaxAttemptsExceeded'),
    );
  const { task } = makeHttpRouting(
    { request } as unknown as HttpService,
    Effect.sync(() => void done.push('kept')),
  );
  const content = { __tpe: 'ClientTextContent', content: 'Hi', isPrivate: false } as const;
  await Effect.runPromise(Effect.ignore(task.addComment(undefined, taskId, [content, id(5)])));
  await Effect.runPromise(Effect.ignore(task.commentHistory(undefined, taskId, undefined, 9)));
  expect(done).toEqual(['kept', 'sent', 'sent']);
});
