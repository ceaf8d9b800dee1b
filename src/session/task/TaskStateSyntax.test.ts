import { expect, test } from 'vitest';
import { completePages, morePages } from '../../core/Pages';
import { emptyList } from '../../core/QueryPagingService';
import type { SavedQueryId, TaskId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { initialTaskState, type SavedTaskQuery, type TaskCommented, type TaskState } from './TaskState';
import * as TaskStateSyntax from './TaskStateSyntax';

const [me, eva] = ['me', 'eva'] as UserId[] as [UserId, UserId];
const [a, b] = ['a', 'b'] as TaskId[] as [TaskId, TaskId];
const task = (id: TaskId, label: string, more?: Partial<ClientUserTask>) =>
  ({
    id,
    label,
    subscribed: new Set([me]),
    lastComment: 0,
    due: { due: 0 },
    assignee: { __tpe: 'UnAssigned' },
    ...more,
  }) as ClientUserTask;

const [listed, opened] = [task(a, 'old'), task(b, 'old')];
/** Task `a` is in the list. Of the open tasks, `b` is loaded and `c` is not. */
const tasks: TaskState = {
  ...initialTaskState,
  querySeq: 3,
  taskList: { ...emptyList(TaskQuerySyntax.empty), items: [listed], pages: completePages },
  details: new Map([
    [b, { task: opened }],
    ['c' as TaskId, {}],
  ]),
};
const pushed = (taskId: TaskId, updateQuery?: number) => ({
  __tpe: 'UpdateTask' as const,
  taskId,
  task: task(taskId, 'new'),
  updateContact: new Set<never>(),
  ...(updateQuery !== undefined && { updateQuery }),
});
const removed = (query: number) => ({ __tpe: 'RemoveFromQuery', taskId: a, query, removedTask: listed }) as const;
const labels = (state: TaskState) => ({
  list: state.taskList.items.map(({ id, label }) => `${id} ${label}`),
  details: [...state.details].map(([id, detail]) => `${id} ${detail.task?.label ?? '-'}`),
});

test.each<[string, (state: TaskState) => TaskState, readonly string[], readonly string[]]>([
  [
    'adds a task that matches the current query',
    (s) => TaskStateSyntax.updateTask(s, pushed(b, 3)),
    ['a old', 'b new'],
    ['b new', 'c -'],
  ],
  [
    'adds a matching task to the list, and to the open tasks if it is open',
    (s) => TaskStateSyntax.updateTask(s, pushed('c' as TaskId, 3)),
    ['a old', 'c new'],
    ['b old', 'c new'],
  ],
  [
    'stores only the open task if the query is outdated',
    (s) => TaskStateSyntax.updateTask(s, pushed('c' as TaskId, 2)),
    ['a old'],
    ['b old', 'c new'],
  ],
  ['updates a listed task', (s) => TaskStateSyntax.updateTask(s, pushed(a)), ['a new'], ['b old', 'c -']],
  ['updates an open task', (s) => TaskStateSyntax.updateTask(s, pushed(b, 2)), ['a old'], ['b new', 'c -']],
  [
    'stores an open task that was loaded',
    (s) => TaskStateSyntax.storeLoadedTask(s, b, task(b, 'read'), opened),
    ['a old'],
    ['b read', 'c -'],
  ],
  [
    'keeps a pushed task that is newer than the loaded one',
    (s) => TaskStateSyntax.storeLoadedTask(TaskStateSyntax.updateTask(s, pushed(b)), b, task(b, 'read'), opened),
    ['a old'],
    ['b new', 'c -'],
  ],
  ['removes a task from the list', (s) => TaskStateSyntax.removeFromQuery(s, removed(3)), [], ['b old', 'c -']],
  ['ignores an outdated removal', (s) => TaskStateSyntax.removeFromQuery(s, removed(2)), ['a old'], ['b old', 'c -']],
])('pushed and loaded tasks: %s', (_, change, list, details) => {
  expect(labels(change(tasks))).toEqual({ list, details });
});

test('updates the number of the last comment and the subscribers of an open task', () => {
  const comment = (commentIdx: number, id = b) =>
    ({ __tpe: 'TaskCommented', comment: { id }, commentIdx }) as TaskCommented;
  expect(TaskStateSyntax.addComment(tasks, comment(7, a))).toBe(tasks);
  const state = TaskStateSyntax.addComment(tasks, comment(8));
  expect(TaskStateSyntax.findTask(state, b)?.lastComment).toBe(8);

  const by = { __tpe: 'UserRequestOwner', userId: eva } as const;
  const subscribed = TaskStateSyntax.updateSubscriber(state, {
    __tpe: 'TaskSubscribed',
    subscribe: { id: b, by, subscribed: true },
  });
  expect(TaskStateSyntax.findTask(subscribed, b)?.subscribed).toEqual(new Set([me, eva]));
});

test('does not add a task that is due after the loaded pages', () => {
  const due = (at: number) => ({ ...pushed('c' as TaskId, 3), task: task('c' as TaskId, 'new', { due: { due: at } }) });
  const begun = { ...tasks, taskList: { ...tasks.taskList, pages: morePages, lastFetchedItem: listed } };
  expect(labels(TaskStateSyntax.updateTask(begun, due(9))).list).toEqual(['a old']);
  expect(labels(TaskStateSyntax.updateTask(begun, due(0))).list).toEqual(['a old', 'c new']);
  expect(labels(TaskStateSyntax.updateTask(begun, due(-1))).list).toEqual(['c new', 'a old']);
});

const saved = (queryId: string, isDefault: boolean): SavedTaskQuery => ({
  __tpe: 'SavedTaskQuery',
  queryId: queryId as SavedQueryId,
  label: queryId,
  query: { ...TaskQuerySyntax.empty, seq: 99, fullText: queryId },
  default: isDefault,
});
const save = (queryId: string, isDefault: boolean) => (state: TaskState) =>
  TaskStateSyntax.storeSavedQuery(state, saved(queryId, isDefault));
const { markQueriesReceived, selectQuery, removeSavedQuery } = TaskStateSyntax;

test.each<[string, readonly ((state: TaskState) => TaskState)[], string | undefined, number]>([
  ["the user's own open tasks if there is no default query", [save('x', false), markQueriesReceived], undefined, 0],
  ['the default query once all queries have arrived', [save('x', true), save('y', false), markQueriesReceived], 'x', 1],
  [
    "the user's own open tasks if a query is no longer the default",
    [save('x', true), save('x', false), markQueriesReceived],
    undefined,
    0,
  ],
  [
    "the user's own open tasks if the default query was deleted",
    [save('x', true), (s) => removeSavedQuery(s, saved('x', true)), markQueriesReceived],
    undefined,
    0,
  ],
  [
    'the query that the user has selected',
    [save('x', true), (s) => selectQuery(s, 'y' as SavedQueryId), save('y', false), markQueriesReceived],
    'y',
    2,
  ],
  [
    "the user's own open tasks once the selected query is deleted",
    [save('x', true), markQueriesReceived, (s) => removeSavedQuery(s, saved('x', true))],
    undefined,
    2,
  ],
  [
    "the user's selection after a reconnect",
    [save('x', true), markQueriesReceived, (s) => selectQuery(s), save('x', true), markQueriesReceived],
    undefined,
    2,
  ],
])('the list shows %s', (_, steps, shown, seq) => {
  const state = steps.reduce((before, step) => step(before), initialTaskState);
  const query = TaskStateSyntax.currentQuery(state, me, 1000);
  expect(query).toMatchObject(
    shown ? { fullText: shown, seq } : { assignedTo: new Set([me]), completed: 'Others', from: { L: 1000 }, seq },
  );
});

test('replaces the text of a saved query only when the user searches', () => {
  const chosen = selectQuery(save('x', false)(initialTaskState), 'x' as SavedQueryId);
  expect(TaskStateSyntax.listedQuery(chosen, me, 0).fullText).toBe('x');
  expect(TaskStateSyntax.listedQuery({ ...chosen, searchText: 'y' }, me, 0).fullText).toBe('y');
});

test('changes the query when the user switches to another workspace', () => {
  const there = TaskStateSyntax.enterWorkspace(tasks, 'w' as WorkspaceId);
  expect(there).toMatchObject({ workspace: 'w', querySeq: 4 });
  expect(TaskStateSyntax.enterWorkspace(there, 'w' as WorkspaceId)).toBe(there);
  expect(TaskStateSyntax.listedQuery(there, me, 0)).not.toEqual(TaskStateSyntax.listedQuery(tasks, me, 0));
  expect(TaskStateSyntax.enterWorkspace(there, undefined)).not.toHaveProperty('workspace');
});
