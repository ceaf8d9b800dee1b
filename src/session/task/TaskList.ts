import { requestLifetimeMs } from '../../core/confirmByPolling';
import { isDeepEqual } from '../../core/isDeepEqual';
import { Logger } from '../../core/Logger';
import { canLoadPage } from '../../core/Pages';
import { retryUntilSettled } from '../../core/retryUntilSettled';
import { forEachValue } from '../../core/SourceRef';
import { makeTakeLatest } from '../../core/takeLatest';
import { Effect } from '../../effect';
import type { SavedQueryId } from '../../messages/shared/Ids';
import { makeTaskListOps } from '../../services/task/TaskListOps';
import type { MainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import type { TaskState } from './TaskState';
import * as TaskStateSyntax from './TaskStateSyntax';

/**
 * Whether to load the task list. Before the saved queries arrive, the app does not know which query the list will use.
 * Until then, it loads the list only if the list's screen is open.
 */
const shouldLoadList = ({ tasks, navigationState }: MainScreenState) =>
  tasks.allQueriesReceived || navigationState.some(({ __tpe }) => __tpe === 'Tasks');

/** Loads the task list, and subscribes to its changes. */
export const makeTaskList = ({ runtime: { routing }, userId, state, run }: SessionContext) => {
  const latest = makeTakeLatest<'read' | 'anew'>();
  const tasks = state.part('tasks');
  const list = tasks.part('taskList');

  const { restart, reload, nextPage } = makeTaskListOps({
    list,
    pageSize: 10,
    getCurrentQuery: () => {
      const { connectionId, tasks } = state.now();
      const { workspaceId, ...listed } = tasks.taskList.query;
      return { connectionId, workspaceId, query: { ...listed, seq: tasks.querySeq } };
    },
    monitorTask: (workspaceId, connectionId, query) =>
      routing.task.monitorTask(workspaceId, connectionId, query).pipe(
        Effect.onInterrupt(() => (query.seq === tasks.now().querySeq ? Effect.void : reloadLater)),
        Effect.tapError(({ reason }) => (reason === 'Unanswered' ? reloadLater : Effect.void)),
      ),
    queryTasks: (workspaceId, page) =>
      Effect.tapError(routing.task.queryTasks(workspaceId, page), ({ message }) =>
        Effect.sync(() => {
          const failed = 'query' in page ? 'Unable to retrieve task stream' : 'Unable to retrieve more tasks';
          Logger.warn(failed, message);
        }),
      ),
  });
  const loadOnce = Effect.catch(reload, (failure) => {
    const { items, pages } = list.now();
    // An empty list shows the failure, and the user can retry. Otherwise the user may not see it, so the app retries.
    return items.length === 0 && pages.__tpe === 'Failed' ? Effect.void : Effect.fail(failure);
  });
  const loadWithRetry = retryUntilSettled(loadOnce, 'Unable to monitor tasks');
  /**
   * Reloads the list after a minute. Used when the response to a subscription is lost: the service may process that
   * request late, after a newer subscription, and would then push changes for an outdated query.
   */
  const reloadLater = Effect.suspend(() =>
    run(
      latest('anew', Effect.delay(latest('read', loadWithRetry), requestLifetimeMs)),
      'Failed to reload the task list',
    ),
  );

  /** The `querySeq` for which the list was last loaded. */
  let loadedSeq: number | undefined;
  const load = Effect.suspend(() => {
    const main = state.now();
    if (!shouldLoadList(main)) return Effect.void;
    const { querySeq } = main.tasks;
    const wanted = TaskStateSyntax.listedQuery(main.tasks, userId, main.today);
    // If the query is the same, all loaded pages are refreshed, so that the user does not lose their place.
    const isSame = querySeq === loadedSeq && isDeepEqual(wanted, main.tasks.taskList.query);
    loadedSeq = querySeq;
    return Effect.andThen(
      isSame ? Effect.void : restart(() => wanted),
      run(latest('read', loadWithRetry), 'Failed to load the task list'),
    );
  });

  return {
    /** Loads the list whenever its query changes. */
    keepCurrent: forEachValue(state.source, ({ tasks }) => (tasks.querySeq === loadedSeq ? Effect.void : load)),
    /** Loads the list again after a reconnect. */
    reload: load,
    /** Loads the next page, or retries after a failure. */
    loadMore: Effect.suspend(() =>
      canLoadPage(list.now().pages)
        ? latest(
            'read',
            Effect.catch(nextPage, () => loadWithRetry),
          )
        : Effect.void,
    ),

    /** Prepares the list when its screen opens. */
    open: tasks.update(TaskStateSyntax.resetSearch),
    /** Selects a saved query or, without an id, the user's open tasks due from today on. */
    selectQuery: (queryId?: SavedQueryId) =>
      tasks.update((taskState) => TaskStateSyntax.selectQuery(taskState, queryId)),
    /** Changes `searchText` or `searchOpen`. */
    changeSearch: (by: (tasks: TaskState) => TaskState) =>
      tasks.update((taskState) => TaskStateSyntax.changeSearch(taskState, by)),
  };
};
export type TaskList = ReturnType<typeof makeTaskList>;
