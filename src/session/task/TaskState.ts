import type { Member } from '../../core/Codec';
import { loadingPages } from '../../core/Pages';
import { emptyList, type PagedList } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import type { HashTagId, SavedQueryId, TaskId, WorkspaceId } from '../../messages/shared/Ids';
import type { ClientTaskNotification } from '../../messages/task/ClientTaskNotification';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskQuery } from '../../messages/task/TaskQuery';
import type { TaskQueryNotification } from '../../messages/task/TaskQueryNotification';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import type { CommentsState } from './CommentsState';
import type { TaskFormState } from './TaskFormState';

export type SavedTaskQuery = Member<typeof TaskQueryNotification, 'SavedTaskQuery'>;
export type TaskCommented = Member<typeof ClientTaskNotification, 'TaskCommented'>;

/** The query of the task list, and the workspace to search. */
export interface ListedQuery extends TaskQuery {
  readonly workspaceId?: WorkspaceId;
}

/** A task whose detail screen is open. */
export interface OpenTask {
  /** The workspace of the task, if the app knew it before loading the task, for example from a notification. */
  readonly workspaceId?: WorkspaceId;
  /** Absent until the app has some version of the task. */
  readonly task?: ClientUserTask;
  /** Why the task could not be loaded the last time. `task` may then be stale. */
  readonly failure?: RequestFailure;
}

export interface TaskState {
  readonly taskList: PagedList<ListedQuery, ClientUserTask>;
  readonly savedQueries: ReadonlyMap<SavedQueryId, SavedTaskQuery>;
  readonly defaultQueryId?: SavedQueryId;
  /** The saved query to list. If absent or deleted, the list shows the user's open tasks due from today on. */
  readonly selectedQueryId?: SavedQueryId;
  readonly allQueriesReceived: boolean;
  readonly searchText?: string;
  readonly searchOpen: boolean;
  /**
   * Incremented when the query or the workspace changes, and when the list's screen opens. Push messages contain this
   * number, so the app can ignore those for an old query.
   */
  readonly querySeq: number;
  /** The workspace in which the user currently works. The list shows its tasks. */
  readonly workspace?: WorkspaceId;
  readonly details: ReadonlyMap<TaskId, OpenTask>;
  readonly comments: ReadonlyMap<TaskId, CommentsState>;
  /** The hashtags chosen on the screen that completes a task. */
  readonly completionHashTags: ReadonlySet<HashTagId>;
  /** The open forms by task, and closed ones that are being saved or could not be saved. The topmost one comes last. */
  readonly forms: ReadonlyMap<TaskId, TaskFormState>;
}
export const initialTaskState: TaskState = {
  taskList: { ...emptyList(TaskQuerySyntax.empty), pages: loadingPages },
  savedQueries: new Map(),
  allQueriesReceived: false,
  searchOpen: false,
  querySeq: 0,
  details: new Map(),
  comments: new Map(),
  completionHashTags: new Set(),
  forms: new Map(),
};
