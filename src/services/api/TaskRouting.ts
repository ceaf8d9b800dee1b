import { array, boolean, instant, int32Key, int64, map, mapCodec, tuple } from '../../core/Codec';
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
import { defineOperation, type Operations } from './operation';

/** When the app was started (Unix ms). The server requires this timestamp in several task requests. */
const clientStamp = Date.now();

/**
 * Prefixes a path with the workspace that the request is about, if there is one. The returned function takes the
 * workspace id as its first argument.
 */
const withWorkspacePrefix =
  <P extends readonly unknown[]>(path: (...args: P) => string) =>
  (workspaceId: WorkspaceId | undefined, ...args: P) =>
    `${workspaceId ? `workspace/${workspaceId}/` : ''}${path(...args)}`;

/** A new task with the ids of its linked tasks. A follow-up is linked to the original task. */
const NewTask = mapCodec(
  tuple(ClientUserTask, array(tuple(TaskId, instant))),
  'NewTask',
  ([task, linked]) => ({ task, linked: linked.map(([taskId]) => taskId) }),
  ({ task, linked }) => [task, linked.map((taskId) => [taskId, clientStamp] as const)] as const,
);

/** Higher than any comment's index. A string, because the largest 64-bit integer does not fit a JavaScript number. */
const maxCommentIndex = '9223372036854775807';

/** A comment on a task. `commentIdx` is its position among the task's comments. */
export interface TaskComment {
  readonly commentId: CommentId;
  readonly commentIdx: number;
  readonly by: TaskRequestOwner;
  readonly content: ClientMessageContent;
}
const TaskComment = mapCodec(
  tuple(CommentId, int64, TaskRequestOwner, ClientMessageContent),
  'TaskComment',
  ([commentId, commentIdx, by, content]): TaskComment => ({ commentId, commentIdx, by, content }),
  ({ commentId, commentIdx, by, content }) => [commentId, commentIdx, by, content] as const,
);

const taskDetails = defineOperation(
  'POST',
  withWorkspacePrefix(() => 'task/details'),
  { body: array(TaskId), responseCodec: array(ClientUserTask), once: false },
);

/** Fetches a task to check whether a command has taken effect, for example after the response was lost. */
const checkTask = (
  http: HttpService,
  workspaceId: WorkspaceId | undefined,
  taskId: TaskId,
  isChangeDone: (task: ClientUserTask, me: UserId | undefined) => boolean,
) =>
  Effect.gen(function* () {
    const [task] = yield* taskDetails(http)(workspaceId, [taskId]);
    const credentials = yield* http.credentials;
    return task !== undefined && isChangeDone(task, credentials?.userId);
  });

export const TaskRouting = {
  queryTasks: defineOperation(
    'POST',
    withWorkspacePrefix(() => 'task/query'),
    { body: pagedQuery(TaskQuery), responseCodec: pagedResult(ClientUserTask), timeout: 60_000, once: false },
  ),
  taskDetails,
  createTask: defineOperation(
    'POST',
    withWorkspacePrefix(() => 'task/create'),
    { body: NewTask, responseCodec: ClientUserTask, once: false, hasUserInput: true },
  ),
  /** The body also contains the id that the comment has in the sender's app until the server pushes the comment. */
  addComment: defineOperation(
    'POST',
    withWorkspacePrefix((taskId: TaskId) => `task/${taskId}/${clientStamp}/comment`),
    { body: tuple(ClientMessageContent, id), once: false, hasUserInput: true },
  ),
  completeTask: defineOperation(
    'PUT',
    withWorkspacePrefix((taskId: TaskId) => `task/${taskId}/${clientStamp}/complete`),
    {
      body: TaskResult,
      hasSucceeded: (_, http, workspaceId, taskId) =>
        checkTask(http, workspaceId, taskId, ({ result }) => result !== undefined),
    },
  ),
  /** Returns the upload ids of new files, keyed by each file's index in the task's list of files. */
  editTask: defineOperation(
    'PUT',
    withWorkspacePrefix((taskId: TaskId) => `task/${taskId}/${clientStamp}/edit`),
    { body: array(ClientTaskUpdate), responseCodec: map(int32Key, FileId), once: true, hasUserInput: true },
  ),
  seenDetail: defineOperation(
    'GET',
    withWorkspacePrefix((taskId: TaskId) => `task/seen-detail/${taskId}`),
    { responseCodec: UserTaskSeenStatus },
  ),
  /** Returns up to `count` comments, newest first. If `before` is set, returns only comments with a lower index. */
  commentHistory: defineOperation(
    'GET',
    withWorkspacePrefix(
      (taskId: TaskId, before: number | undefined, count: number) =>
        `task/${taskId}/${clientStamp}/comment/history/${before ?? maxCommentIndex}/${count}`,
    ),
    { responseCodec: array(TaskComment) },
  ),

  /**
   * Makes the server push changes to the matching tasks over this connection. Replaces the previous subscription. Sent
   * only once, because a retry could replace a newer subscription.
   */
  monitorTask: defineOperation(
    'POST',
    withWorkspacePrefix((connection: CxId) => `task/monitor/${connection}`),
    { body: TaskQuery, once: true, any2xx: true },
  ),
  /** Makes the server push changes to one task over this connection. */
  openTaskStream: defineOperation(
    'POST',
    withWorkspacePrefix((connection: CxId, taskId: TaskId) => `task/stream/${connection}/detail/${taskId}`),
    { once: false, any2xx: true },
  ),
  /** Closes all streams that `openTaskStream` has opened, for any task and workspace. */
  closeTaskStream: defineOperation('DELETE', (connection: CxId) => `task/stream/${connection}/detail/`, { once: true }),

  offer: defineOperation('PUT', (taskId: TaskId, due: number) => `task/${taskId}/${due}/offer`, {
    any2xx: true,
    hasSucceeded: (_, http, taskId) =>
      checkTask(http, undefined, taskId, ({ assignee }) => assignee.__tpe === 'Offered'),
  }),
  /** Assigns the task to the signed-in user. */
  assign: defineOperation('PUT', (taskId: TaskId, due: number) => `task/${taskId}/${due}/assign`, {
    any2xx: true,
    hasSucceeded: (_, http, taskId) =>
      checkTask(http, undefined, taskId, ({ assignee }, me) => assignee.__tpe === 'Assigned' && assignee.userId === me),
  }),
  subscribe: defineOperation('PUT', (taskId: TaskId, due: number) => `task/${taskId}/${due}/subscribe`, {
    body: boolean,
    any2xx: true,
  }),
};
export type TaskRouting = Operations<typeof TaskRouting>;
