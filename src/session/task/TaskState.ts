import type { Member } from '../../core/Codec';
import { loading } from '../../core/Pages';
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

/** What is listed, and in which workspace. */
export interface ListedQuery extends TaskQuery {
  readonly workspaceId?: WorkspaceId;
}

/** A task whose detail is open. */
export interface OpenTask {
  /** Where it is to be found, if that was known before the task itself. */
  readonly workspaceId?: WorkspaceId;
  /** Absent until it is known. */
  readonly task?: ClientUserTask;
  /** Why it could not be read the last time; what is held may be old. */
  readonly failure?: RequestFailure;
}

export interface TaskState {
  /** The earliest due first. */
  readonly taskList: PagedList<ListedQuery, ClientUserTask>;
  readonly savedQueries: ReadonlyMap<SavedQueryId, SavedTaskQuery>;
  readonly defaultQueryId?: SavedQueryId;
  /** Without one the list shows the user's own open tasks. */
  readonly selectedQueryId?: SavedQueryId;
  readonly allQueriesReceived: boolean;
  readonly searchText?: string;
  readonly searchOpen: boolean;
  /** Rises with every change of the query. The service names it in what it pushes about the list. */
  readonly querySeq: number;
  /** Where the user works now; the list is asked for there. */
  readonly workspace?: WorkspaceId;
  readonly details: ReadonlyMap<TaskId, OpenTask>;
  readonly comments: ReadonlyMap<TaskId, CommentsState>;
  readonly completionHashTags: ReadonlySet<HashTagId>;
  /** The open forms, each under the id of its task; the topmost last. */
  readonly forms: ReadonlyMap<TaskId, TaskFormState>;
}
export const initialTaskState: TaskState = {
  taskList: { ...emptyList(TaskQuerySyntax.empty), pages: loading },
  savedQueries: new Map(),
  allQueriesReceived: false,
  searchOpen: false,
  querySeq: 0,
  details: new Map(),
  comments: new Map(),
  completionHashTags: new Set(),
  forms: new Map(),
};
