import { array, boolean, instant, int32Key, int64, map, mapped, tuple } from '../../core/Codec';
import type { HttpService } from '../../core/HttpService';
import { id } from '../../core/Id';
import { pagedQuery, pagedResult } from '../../core/PagedQuery';
import { Effect } from '../../effect';
import { UserTaskSeenStatus } from '../../messages/feed/UserTaskSeenStatus';
import { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { type CxId, FileId, TaskId, type UserId, type WorkspaceId } from '../../messages/shared/Ids';
import { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import { CommentId } from '../../messages/task/ClientTaskNotification';
import { ClientTaskUpdate } from '../../messages/task/ClientTaskUpdate';
import { ClientUserTask } from '../../messages/task/ClientUserTask';
import { TaskQuery } from '../../messages/task/TaskQuery';
import { TaskResult } from '../../messages/task/TaskResult';
import { type Operations, operation } from './operation';

/** The same for every request of one run of the app. */
const clientStamp = Date.now();

/** A task of a workspace is only found there, so these operations take the workspace first, if there is one. */
const inWorkspace =
  <P extends readonly unknown[]>(path: (...args: P) => string) =>
  (workspaceId: WorkspaceId | undefined, ...args: P) =>
    `${workspaceId ? `workspace/${workspaceId}/` : ''}${path(...args)}`;

/** A new task with those that it follows from or belongs to. */
const NewTask = mapped(
  tuple(ClientUserTask, array(tuple(TaskId, instant))),
  'NewTask',
  ([task, linked]) => ({ task, linked: linked.map(([taskId]) => taskId) }),
  ({ task, linked }) => [task, linked.map((taskId) => [taskId, clientStamp] as const)] as const,
);

/** The largest index that there can be, as a text: a number cannot hold it. */
const lastIndex = '9223372036854775807';

/** A comment, with its place among those of its task. */
export interface TaskComment {
  readonly commentId: CommentId;
  readonly commentIdx: number;
  readonly by: TaskRequestOwner;
  readonly content: ClientMessageContent;
}
const TaskComment = mapped(
  tuple(CommentId, int64, TaskRequestOwner, ClientMessageContent),
  'TaskComment',
  ([commentId, commentIdx, by, content]): TaskComment => ({ commentId, commentIdx, by, content }),
  ({ commentId, commentIdx, by, content }) => [commentId, commentIdx, by, content] as const,
);

const taskDetails = operation(
  'POST',
  inWorkspace(() => 'task/details'),
  { body: array(TaskId), answer: array(ClientUserTask), once: false },
);

/** Asks for a task to see what has become of it. */
const look = (
  http: HttpService,
  workspaceId: WorkspaceId | undefined,
  taskId: TaskId,
  isDone: (task: ClientUserTask, me: UserId | undefined) => boolean,
) =>
  Effect.gen(function* () {
    const [task] = yield* taskDetails(http)(workspaceId, [taskId]);
    const credentials = yield* http.credentials;
    return task !== undefined && isDone(task, credentials?.userId);
  });

export const TaskRouting = {
  queryTasks: operation(
    'POST',
    inWorkspace(() => 'task/query'),
    { body: pagedQuery(TaskQuery), answer: pagedResult(ClientUserTask), timeout: 60_000, once: false },
  ),
  taskDetails,
  createTask: operation(
    'POST',
    inWorkspace(() => 'task/create'),
    { body: NewTask, answer: ClientUserTask, once: false },
  ),
  /** The id is the one under which the sender's app shows the comment until it is pushed. */
  addComment: operation(
    'POST',
    inWorkspace((taskId: TaskId) => `task/${taskId}/${clientStamp}/comment`),
    { body: tuple(ClientMessageContent, id), once: false, written: true },
  ),
  completeTask: operation(
    'PUT',
    inWorkspace((taskId: TaskId) => `task/${taskId}/${clientStamp}/complete`),
    {
      body: TaskResult,
      isDone: (_, http, workspaceId, taskId) => look(http, workspaceId, taskId, ({ result }) => result !== undefined),
    },
  ),
  /** Yields the files whose content the server lacks, by their position in the update. */
  editTask: operation(
    'PUT',
    inWorkspace((taskId: TaskId) => `task/${taskId}/${clientStamp}/edit`),
    { body: array(ClientTaskUpdate), answer: map(int32Key, FileId), once: true },
  ),
  seenDetail: operation(
    'GET',
    inWorkspace((taskId: TaskId) => `task/seen-detail/${taskId}`),
    { answer: UserTaskSeenStatus },
  ),
  /** The comments before an index, or all, the newest first. */
  commentHistory: operation(
    'GET',
    inWorkspace(
      (taskId: TaskId, before: number | undefined, count: number) =>
        `task/${taskId}/${clientStamp}/comment/history/${before ?? lastIndex}/${count}`,
    ),
    { answer: array(TaskComment) },
  ),

  /** From now on the connection is told of the changes of these tasks. */
  monitorTask: operation(
    'POST',
    inWorkspace((connection: CxId) => `task/monitor/${connection}`),
    { body: TaskQuery, once: false },
  ),
  openTaskStream: operation(
    'POST',
    inWorkspace((connection: CxId, taskId: TaskId) => `task/stream/${connection}/detail/${taskId}`),
    { once: false },
  ),
  /** Ends the streams of all tasks, in whatever workspace. */
  closeTaskStream: operation('DELETE', (connection: CxId) => `task/stream/${connection}/detail/`, { once: true }),

  offer: operation('PUT', (taskId: TaskId, due: number) => `task/${taskId}/${due}/offer`, {
    any2xx: true,
    isDone: (_, http, taskId) => look(http, undefined, taskId, ({ assignee }) => assignee.__tpe === 'Offered'),
  }),
  /** To the signed-in user. */
  assign: operation('PUT', (taskId: TaskId, due: number) => `task/${taskId}/${due}/assign`, {
    any2xx: true,
    isDone: (_, http, taskId) =>
      look(http, undefined, taskId, ({ assignee }, me) => assignee.__tpe === 'Assigned' && assignee.userId === me),
  }),
  subscribe: operation('PUT', (taskId: TaskId, due: number) => `task/${taskId}/${due}/subscribe`, {
    body: boolean,
    any2xx: true,
  }),
};
export type TaskRouting = Operations<typeof TaskRouting>;
