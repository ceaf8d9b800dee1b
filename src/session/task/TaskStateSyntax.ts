import type { Member } from '../../core/Codec';
import { type Changes, change, changeEntry, changeField, withEntry, withMember, withoutKey } from '../../core/change';
import { isDeepEqual } from '../../core/isDeepEqual';
import { changeItems, withoutItem, withPushedItem } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import type { SavedQueryId, TaskId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientTaskNotification } from '../../messages/task/ClientTaskNotification';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskQuery } from '../../messages/task/TaskQuery';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { taskOrder } from '../../services/task/TaskListOps';
import { type CommentsState, emptyComments } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import type { TaskFormState } from './TaskFormState';
import type { ListedQuery, OpenTask, SavedTaskQuery, TaskCommented, TaskState } from './TaskState';

// The task list and its query

/** The selected saved query, or undefined while the list shows the user's open tasks due from today on. */
export const selectedQuery = ({ selectedQueryId, savedQueries }: TaskState): SavedTaskQuery | undefined =>
  selectedQueryId && savedQueries.get(selectedQueryId);

export const currentQuery = (state: TaskState, userId: UserId, today: number): TaskQuery => {
  const ownTasks: TaskQuery = {
    ...TaskQuerySyntax.empty,
    from: { L: today },
    assignedTo: new Set([userId]),
    completed: 'Others',
  };
  return { ...(selectedQuery(state)?.query ?? ownTasks), seq: state.querySeq };
};

const bumpRevision = (state: TaskState): TaskState => changeField(state, 'querySeq', (seq) => seq + 1);

/**
 * The query and workspace that the list should show. `seq` is always 0, so that equal queries compare as equal. A
 * search replaces the text of a saved query.
 */
export const listedQuery = (state: TaskState, userId: UserId, today: number): ListedQuery => {
  const query = currentQuery(state, userId, today);
  const fullText = state.searchText ?? query.fullText;
  return change<ListedQuery>({ ...query, seq: 0 }, { fullText, workspaceId: state.workspace });
};

type Pushed<K extends ClientTaskNotification['__tpe']> = Member<typeof ClientTaskNotification, K>;

const changeList = (state: TaskState, step: (list: TaskState['taskList']) => TaskState['taskList']): TaskState =>
  changeField(state, 'taskList', (list) => changeItems(list, step));

/** Changes the search. If the search text has changed, the task list is reloaded. */
export const changeSearch = (state: TaskState, by: (state: TaskState) => TaskState): TaskState => {
  const searched = by(state);
  return searched.searchText === state.searchText ? searched : bumpRevision(searched);
};

/** Clears the search, which also reloads the task list. Called when the list's screen opens. */
export const resetSearch = (state: TaskState): TaskState =>
  bumpRevision(change(state, { searchText: undefined, searchOpen: false }));

/** Selects a saved query or, without an id, the user's open tasks due from today on. */
export const selectQuery = (state: TaskState, selectedQueryId?: SavedQueryId): TaskState =>
  bumpRevision(change(state, { selectedQueryId }));

/** Stores the workspace in which the user works. If the workspace has changed, the task list is reloaded. */
export const enterWorkspace = (state: TaskState, workspace: WorkspaceId | undefined): TaskState =>
  workspace === state.workspace ? state : bumpRevision(change(state, { workspace }));

/** Changes the saved queries. If the selected query has changed, the task list is reloaded. */
const changeSavedQueries = (state: TaskState, changes: Changes<TaskState>): TaskState => {
  const changed = change(state, changes);
  return isDeepEqual(selectedQuery(state)?.query, selectedQuery(changed)?.query) ? changed : bumpRevision(changed);
};

export const storeSavedQuery = (state: TaskState, query: SavedTaskQuery): TaskState => {
  const { queryId } = query;
  const others = state.defaultQueryId === queryId ? undefined : state.defaultQueryId;
  return changeSavedQueries(state, {
    savedQueries: withEntry(state.savedQueries, queryId, query),
    defaultQueryId: query.default ? queryId : others,
  });
};

export const removeSavedQuery = (state: TaskState, { queryId }: { readonly queryId: SavedQueryId }): TaskState =>
  changeSavedQueries(state, {
    savedQueries: withoutKey(state.savedQueries, queryId),
    defaultQueryId: state.defaultQueryId === queryId ? undefined : state.defaultQueryId,
  });

/** Selects the default query when all saved queries first arrive. After a reconnect, the user's choice stays. */
export const markQueriesReceived = (state: TaskState): TaskState => {
  const { allQueriesReceived, selectedQueryId, defaultQueryId } = state;
  const selected =
    allQueriesReceived || selectedQueryId || !defaultQueryId ? state : selectQuery(state, defaultQueryId);
  return change(selected, { allQueriesReceived: true });
};

// Single tasks

/** Finds a task. Prefers the open task over the one in the list, which may be older. */
export const findTask = (state: TaskState, taskId: TaskId): ClientUserTask | undefined =>
  state.details.get(taskId)?.task ?? state.taskList.items.find(({ id }) => id === taskId);

/** The workspace of a task, or undefined if unknown. The app may know the workspace before it has loaded the task. */
export const findWorkspace = (state: TaskState, taskId: TaskId): WorkspaceId | undefined =>
  findTask(state, taskId)?.workspaceId ?? state.details.get(taskId)?.workspaceId;

export const openTask = (state: TaskState, taskId: TaskId, opened: OpenTask): TaskState =>
  changeField(state, 'details', (details) => withEntry(details, taskId, opened));

export const closeTask = (state: TaskState, taskId: TaskId): TaskState => {
  const unsent = CommentsStateSyntax.keepUnsentComments(findComments(state, taskId));
  return change(state, {
    details: withoutKey(state.details, taskId),
    comments: withEntry(state.comments, taskId, unsent),
  });
};

const changeOpenTask = (state: TaskState, taskId: TaskId, by: (open: OpenTask) => OpenTask): TaskState =>
  changeField(state, 'details', (details) => changeEntry(details, taskId, by));
const changeTask = (state: TaskState, taskId: TaskId, by: (task: ClientUserTask) => ClientUserTask): TaskState =>
  changeOpenTask(state, taskId, (open) => (open.task ? change(open, { task: by(open.task) }) : open));

/** Stores a loaded task, unless a newer version was pushed since the request. `before` is the task at that time. */
export const storeLoadedTask = (
  state: TaskState,
  taskId: TaskId,
  loaded: ClientUserTask,
  before?: ClientUserTask,
): TaskState => changeOpenTask(state, taskId, ({ task }) => ({ task: task === before ? loaded : task! }));

export const storeTaskFailure = (state: TaskState, taskId: TaskId, failure: RequestFailure): TaskState =>
  changeOpenTask(state, taskId, (open) => change(open, { failure }));

/** Updates an open or listed task. Adds it to the list only if it matches the current query. */
export const updateTask = (state: TaskState, { taskId, task, updateQuery }: Pushed<'UpdateTask'>): TaskState =>
  changeOpenTask(
    changeList(state, (list) => withPushedItem(list, task, taskOrder, updateQuery === state.querySeq)),
    taskId,
    () => ({ task }),
  );

export const removeFromQuery = (state: TaskState, { taskId, query }: Pushed<'RemoveFromQuery'>): TaskState =>
  query === state.querySeq ? changeList(state, (list) => withoutItem(list, taskId, taskOrder)) : state;

export const findComments = (state: TaskState, taskId: TaskId): CommentsState =>
  state.comments.get(taskId) ?? emptyComments;

/**
 * Changes a task's comments. If the task's screen is closed, keeps only what `keepUnsentComments` returns, because
 * loaded comments would not be updated any more.
 */
export const changeComments = (
  state: TaskState,
  taskId: TaskId,
  by: (comments: CommentsState) => CommentsState,
): TaskState => {
  const before = findComments(state, taskId);
  const after = by(before);
  if (after === before) return state;
  const kept = state.details.has(taskId) ? after : CommentsStateSyntax.keepUnsentComments(after);
  return changeField(state, 'comments', (comments) => withEntry(comments, taskId, kept));
};

export const addComment = (state: TaskState, { comment, commentIdx }: TaskCommented): TaskState => {
  const { id, contentId: commentId, by, content, localId } = comment;
  if (!state.details.has(id)) return state;
  const commented = changeTask(state, id, (task) => change(task, { lastComment: commentIdx }));
  return changeComments(commented, id, (comments) =>
    CommentsStateSyntax.addPushedComment(comments, { commentId, commentIdx, by, content }, localId),
  );
};

export const updateSubscriber = (state: TaskState, { subscribe }: Pushed<'TaskSubscribed'>): TaskState => {
  const userId = TaskRequestOwnerSyntax.userId(subscribe.by);
  return changeTask(state, subscribe.id, (task) =>
    userId ? changeField(task, 'subscribed', (users) => withMember(users, userId, subscribe.subscribed)) : task,
  );
};

// Task forms

/** Opens a form. Does nothing if the task already has a form. */
export const openForm = (state: TaskState, taskId: TaskId, form: TaskFormState): TaskState =>
  changeField(state, 'forms', (forms) => withEntry(forms, taskId, forms.get(taskId) ?? form));

/** The topmost form. Open pickers belong to it. */
export const topForm = ({ forms }: TaskState): TaskFormState | undefined => [...forms.values()].at(-1);

/** Changes a form, by default the topmost. Does nothing if the form no longer exists. */
export const changeForm = (
  state: TaskState,
  by: (form: TaskFormState) => TaskFormState,
  taskId = [...state.forms.keys()].at(-1),
): TaskState => changeField(state, 'forms', (forms) => changeEntry(forms, taskId, by));
