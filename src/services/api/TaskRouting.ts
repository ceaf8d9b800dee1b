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

/** When the app was started. All task requests of one run carry this timestamp. */
const clientStamp = Date.now();

/**
 * Adds the workspace to a path, since the service finds the tasks of a workspace only there. The resulting function
 * takes the workspace as its first argument, or undefined.
 */
const inWorkspace =
  <P extends readonly unknown[]>(path: (...args: P) => string) =>
  (workspaceId: WorkspaceId | undefined, ...args: P) =>
    `${workspaceId ? `workspace/${workspaceId}/` : ''}${path(...args)}`;

/** A new task with the ids of its linked tasks, such as the one that it follows up. */
const NewTask = mapped(
  tuple(ClientUserTask, array(tuple(TaskId, instant))),
  'NewTask',
  ([task, linked]) => ({ task, linked: linked.map(([taskId]) => taskId) }),
  ({ task, linked }) => [task, linked.map((taskId) => [taskId, clientStamp] as const)] as const,
);

/** An index after all comments. A string, because a JavaScript number cannot represent the largest 64-bit integer. */
const lastIndex = '9223372036854775807';

/** A comment on a task. `commentIdx` is its position among the task's comments. */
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

/** Fetches a task to check whether a command has taken effect, for example after the response was lost. */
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
  /** The body contains the id under which the sender's app shows the comment until the server pushes it. */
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
  /** Returns the ids of the files that still have to be uploaded, by their position in the update. */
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
  /** Returns comments from new to old, starting with the newest or before a given index. */
  commentHistory: operation(
    'GET',
    inWorkspace(
      (taskId: TaskId, before: number | undefined, count: number) =>
        `task/${taskId}/${clientStamp}/comment/history/${before ?? lastIndex}/${count}`,
    ),
    { answer: array(TaskComment) },
  ),

  /** Makes the server push changes of the matching tasks to this connection. */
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
  /** Closes the detail streams of all tasks, in every workspace. */
  closeTaskStream: operation('DELETE', (connection: CxId) => `task/stream/${connection}/detail/`, { once: true }),

  offer: operation('PUT', (taskId: TaskId, due: number) => `task/${taskId}/${due}/offer`, {
    any2xx: true,
    isDone: (_, http, taskId) => look(http, undefined, taskId, ({ assignee }) => assignee.__tpe === 'Offered'),
  }),
  /** Assigns the task to the signed-in user. */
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
