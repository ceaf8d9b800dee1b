import type { Member } from '../core/Codec';
import { change, changeFirst, changeIn, put, withMember, without } from '../core/change';
import type { PagedResult } from '../core/PagedQuery';
import { HashMap, Option } from '../effect';
import type { Contact } from '../messages/contact/Contact';
import * as AssignableToSyntax from '../messages/shared/AssignableToSyntax';
import type { SavedQueryId, TaskId, UserId, WorkspaceId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import type { ClientTaskNotification } from '../messages/task/ClientTaskNotification';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../messages/task/TaskAssigneeSyntax';
import type { TaskQuery } from '../messages/task/TaskQuery';
import * as TaskQuerySyntax from '../messages/task/TaskQuerySyntax';
import type { Editable } from './Editable';
import {
  initialTaskFormChoice,
  type SavedTaskQuery,
  type TaskCommented,
  type TaskFormChoice,
  type TaskState,
} from './TaskState';

// The list and its query

export const currentQuery = (state: TaskState, userId: UserId, today: number): TaskQuery => {
  const saved = state.selectedQueryId && state.savedQueries.get(state.selectedQueryId);
  const ownTasks: TaskQuery = {
    ...TaskQuerySyntax.empty,
    from: { L: today },
    assignedTo: new Set([userId]),
    completed: 'Others',
  };
  return { ...(saved?.query ?? ownTasks), seq: state.querySeq };
};

export const bumpRevision = (state: TaskState): TaskState => changeIn(state, 'querySeq', (seq) => seq + 1);

/** The list is about to be loaded anew. */
export const resetTasks = (state: TaskState, submittedQuery?: TaskQuery): TaskState =>
  change(state, {
    submittedQuery,
    taskList: HashMap.empty(),
    hasMorePages: true,
    loadingPage: true,
    nextPageToken: undefined,
  });

/** A page that answers an earlier query than the submitted one comes too late. */
export const appendPage = (state: TaskState, query: TaskQuery, { result, next }: PagedResult<ClientUserTask>) =>
  query === state.submittedQuery
    ? change(state, {
        taskList: HashMap.setMany(
          state.taskList,
          result.map((task) => [task.id, task] as const),
        ),
        hasMorePages: next !== undefined,
        loadingPage: false,
        nextPageToken: next,
      })
    : state;

/** The next page did not come; it can be asked for again. */
export const pageFailed = (state: TaskState, query: TaskQuery): TaskState =>
  query === state.submittedQuery ? change(state, { loadingPage: false }) : state;

export const search = (state: TaskState, searchText: string | undefined): TaskState =>
  bumpRevision(change(state, { searchText }));

/** Without an id the user's own open tasks are chosen. */
export const selectQuery = (state: TaskState, selectedQueryId?: SavedQueryId): TaskState =>
  bumpRevision(change(state, { selectedQueryId }));

/** The state stays the same while the user stays where they are; else the list has to be loaded. */
export const enterWorkspace = (state: TaskState, workspace: WorkspaceId | undefined): TaskState =>
  workspace === state.workspace ? state : bumpRevision(resetTasks(change(state, { workspace })));

export const savedTaskQuery = (state: TaskState, query: SavedTaskQuery): TaskState => {
  const { queryId } = query;
  const others = state.defaultQueryId === queryId ? undefined : state.defaultQueryId;
  return change(state, {
    savedQueries: put(state.savedQueries, queryId, query),
    defaultQueryId: query.default ? queryId : others,
  });
};

export const taskQueryDeleted = (state: TaskState, { queryId }: { readonly queryId: SavedQueryId }): TaskState =>
  change(state, {
    savedQueries: without(state.savedQueries, queryId),
    defaultQueryId: state.defaultQueryId === queryId ? undefined : state.defaultQueryId,
  });

/** The default query is selected once: after a new connection the user's own choice holds. */
export const allSent = (state: TaskState): TaskState => {
  const { allQueriesReceived, selectedQueryId, defaultQueryId } = state;
  const selected =
    allQueriesReceived || selectedQueryId || !defaultQueryId ? state : selectQuery(state, defaultQueryId);
  return change(selected, { allQueriesReceived: true });
};

// Single tasks

/** The detail is fresher than the list. */
export const findTask = (state: TaskState, taskId: TaskId): ClientUserTask | undefined =>
  state.details.get(taskId)?.task ?? Option.getOrUndefined(HashMap.get(state.taskList, taskId));

export const storeDetail = (state: TaskState, taskId: TaskId, task: ClientUserTask | undefined): TaskState =>
  changeIn(state, 'details', (details) => put(details, taskId, task ? { task } : {}));

type Pushed<K extends ClientTaskNotification['__tpe']> = Member<typeof ClientTaskNotification, K>;

/** Only a change for the current query adds a task. */
export const updateTask = (state: TaskState, { taskId, task, updateQuery }: Pushed<'UpdateTask'>): TaskState => {
  const isCurrent = updateQuery === state.querySeq;
  const detail = state.details.get(taskId);
  return change(state, {
    taskList:
      isCurrent || HashMap.has(state.taskList, taskId) ? HashMap.set(state.taskList, taskId, task) : state.taskList,
    details: detail && (isCurrent || detail.task) ? put(state.details, taskId, { task }) : state.details,
  });
};

export const removeFromQuery = (state: TaskState, { taskId, query }: Pushed<'RemoveFromQuery'>): TaskState =>
  query === state.querySeq ? changeIn(state, 'taskList', (tasks) => HashMap.remove(tasks, taskId)) : state;

const changeDetail = (state: TaskState, taskId: TaskId, by: (task: ClientUserTask) => ClientUserTask): TaskState => {
  const task = state.details.get(taskId)?.task;
  return storeDetail(state, taskId, task && by(task));
};

export const addComment = (state: TaskState, pushed: TaskCommented): TaskState => {
  const { id } = pushed.comment;
  const commented = changeDetail(state, id, (task) => ({ ...task, lastComment: pushed.commentIdx }));
  return changeIn(commented, 'comments', (comments) => put(comments, id, [pushed, ...(comments.get(id) ?? [])]));
};

export const taskSubscribed = (state: TaskState, { subscribe }: Pushed<'TaskSubscribed'>): TaskState => {
  const userId = TaskRequestOwnerSyntax.userId(subscribe.by);
  return changeDetail(state, subscribe.id, (task) =>
    userId ? changeIn(task, 'subscribed', (users) => withMember(users, userId, subscribe.subscribed)) : task,
  );
};

// The task form

/** What is chosen for the topmost form. */
export const form = ({ forms }: TaskState): TaskFormChoice => forms[0] ?? initialTaskFormChoice;

const chosen = <A>(items: Iterable<A>): Editable<ReadonlySet<A>> => ({ value: new Set(items) });

/** A form begins with what the task that it edits or follows up has chosen, if there is one. */
export const openForm = (
  state: TaskState,
  { task, customer }: { readonly task?: ClientUserTask; readonly customer?: Contact } = {},
): TaskState => {
  const assignableTo = task?.assignableTo;
  const assignee = task && TaskAssigneeSyntax.assignedUser(task.assignee);
  const choice = change(initialTaskFormChoice, {
    formAssignees: chosen([
      ...(assignableTo ? AssignableToSyntax.users(assignableTo) : []),
      ...(assignee ? [assignee] : []),
    ]),
    formSkills: chosen(assignableTo ? AssignableToSyntax.skills(assignableTo) : []),
    formCustomer: customer,
  });
  return change(state, { forms: [choice, ...state.forms] });
};

/** Without an open form nothing changes. */
export const changeForm = (state: TaskState, by: (choice: TaskFormChoice) => TaskFormChoice): TaskState =>
  changeIn(state, 'forms', (forms) => changeFirst(forms, by));
