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

/** The server loses its first answers, and then has this to say, also of the task. */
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
  ['a repeat is refused, and the task is closed', complete, ['lost', 409], closed, 'done'],
  ['a repeat is refused, and the task is mine', assign, ['lost', 409], { assignee: value }, 'done'],
  ['a colleague was quicker', assign, ['lost', 409], { assignee: { ...value, userId: eva } }, 'Overtaken'],
  [
    'a repeat is refused, and the task is offered',
    offer,
    ['lost', 409],
    { assignee: { __tpe: 'Offered', by: me } },
    'done',
  ],
  ['a repeat is forbidden, and the task is mine', assign, ['lost', 403], { assignee: value }, 'done'],
  ['a repeat makes no sense any more, and the task is closed', complete, ['lost', 400], closed, 'done'],
  ['a proxy answers the repeat, and the task is closed', complete, ['lost', 200], closed, 'done'],
  ['all answers are lost, and it was done', assign, ['lost', 'lost', 'lost'], { assignee: value }, 'done'],
  ['all answers are lost, and it was not done', complete, ['lost', 'lost', 'lost'], {}, 'Unanswered'],
  ['there was no network to send it to', complete, ['offline', 'offline', 'offline'], {}, 'NotArrived'],
  ['the network was gone after the first try', complete, ['lost', 'offline', 'offline'], {}, 'Unanswered'],
  ['the first answer is a refusal', assign, [409], { assignee: value }, 'Overtaken'],
  ['the call has ended', ({ call }) => call.release(taskId), ['lost', 404], {}, 'done'],
  ['there never was such a call', ({ call }) => call.release(taskId), [404], {}, 'Overtaken'],
  ['the invitation is gone', ({ user }) => user.cancelInvite(eva), ['lost', 404], {}, 'done'],
])('a command after a lost answer is told as it is: %s', async (_, operation, answers, task, expected) => {
  expect(await outcomeOf(operation, answers, task)).toEqual([expected, 0]);
});

test.each<[string, Parameters<typeof outcomeOf>[0]]>([
  ['an aux state', ({ user }) => user.setAux(undefined, eva)],
  ['a workspace', ({ user }) => user.setWorkspace(eva, taskId)],
  ['a task', ({ task }) => task.editTask(undefined, taskId, [])],
  ['a joined call', ({ call }) => call.join(taskId, eva)],
])('%s is not sent again, since that could undo what changed meanwhile', async (_, operation) => {
  expect(await outcomeOf(operation, ['lost', 204])).toEqual(['Unanswered', 1]);
});

test('what somebody has written is kept before it is sent', async () => {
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
