import { Logger } from '../../core/Logger';
import { makeLatestOnly } from '../../core/latestOnly';
import { timeToArrive } from '../../core/orFound';
import { canLoad } from '../../core/Pages';
import { follow } from '../../core/SourceRef';
import { same } from '../../core/same';
import { untilAnswered } from '../../core/untilAnswered';
import { Effect } from '../../effect';
import type { SavedQueryId } from '../../messages/shared/Ids';
import { makeTaskListOps } from '../../services/task/TaskListOps';
import type { MainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import type { TaskState } from './TaskState';
import * as TaskStateSyntax from './TaskStateSyntax';

/** Whether to load the list. Until the saved queries arrive, its query is unknown, so only a visible list is loaded. */
const isWanted = ({ tasks, navigationState }: MainScreenState) =>
  tasks.allQueriesReceived || navigationState.some(({ __tpe }) => __tpe === 'Tasks');

/** Loads the task list, and subscribes to its changes. */
export const makeTaskList = ({ runtime: { routing }, userId, state, run }: SessionContext) => {
  const latest = makeLatestOnly<'read' | 'anew'>();
  const tasks = state.part('tasks');
  const list = tasks.part('taskList');

  const { query, read, nextPage } = makeTaskListOps({
    list,
    count: 10,
    countAgain: 50,
    asked: () => {
      const { connectionId, tasks } = state.now();
      const { workspaceId, ...listed } = tasks.taskList.query;
      return { connectionId, workspaceId, query: { ...listed, seq: tasks.querySeq } };
    },
    monitorTask: (workspaceId, connectionId, query) =>
      routing.task.monitorTask(workspaceId, connectionId, query).pipe(
        Effect.onInterrupt(() => (query.seq === tasks.now().querySeq ? Effect.void : readAnew)),
        Effect.tapError(({ reason }) => (reason === 'Unanswered' ? readAnew : Effect.void)),
      ),
    queryTasks: (workspaceId, page) =>
      Effect.tapError(routing.task.queryTasks(workspaceId, page), ({ message }) =>
        Effect.sync(() => {
          const failed = 'query' in page ? 'Unable to retrieve task stream' : 'Unable to retrieve more tasks';
          Logger.warn(failed, message);
        }),
      ),
  });
  const readOnce = Effect.catch(read, (failure) => {
    const { items, pages } = list.now();
    // An empty list shows the failure, and the user can retry. Otherwise nobody would notice, so the app retries.
    return items.length === 0 && pages.__tpe === 'Failed' ? Effect.void : Effect.fail(failure);
  });
  const untilRead = untilAnswered(readOnce, 'Unable to monitor tasks');
  /**
   * Reloads the list after a while. If the response to a subscription is lost, the service may process the request
   * after newer ones, and then push the changes of the wrong list.
   */
  const readAnew = Effect.suspend(() =>
    run(latest('anew', Effect.delay(latest('read', untilRead), timeToArrive)), 'Failed to load the task list anew'),
  );

  return {
    /** Reloads the list whenever its query or the connection changes. */
    keepCurrent: Effect.suspend(() => {
      let known: { readonly seq?: number; readonly connection?: MainScreenState['connectionId'] } = {};
      return follow(state.source, (main) => {
        const { querySeq: seq } = main.tasks;
        const connection = main.connectionId ?? known.connection;
        if (!isWanted(main) || (seq === known.seq && connection === known.connection)) return Effect.void;
        const wanted = TaskStateSyntax.listedQuery(main.tasks, userId, main.today);
        // With the same query, all loaded pages are refreshed, so that the user does not lose their place.
        const isSame = seq === known.seq && same(wanted, main.tasks.taskList.query);
        known = { seq, connection };
        return Effect.andThen(
          isSame ? Effect.void : query(() => wanted),
          run(latest('read', untilRead), 'Failed to load the task list'),
        );
      });
    }),
    /** Loads the next page, or retries after a failure. */
    loadMore: Effect.suspend(() =>
      canLoad(list.now().pages)
        ? latest(
            'read',
            Effect.catch(nextPage, () => untilRead),
          )
        : Effect.void,
    ),

    /** Prepares the list when its screen opens. */
    open: tasks.update(TaskStateSyntax.openList),
    /** Selects a saved query or, without an id, the user's own open tasks. */
    selectQuery: (queryId?: SavedQueryId) =>
      tasks.update((taskState) => TaskStateSyntax.selectQuery(taskState, queryId)),
    /** Changes `searchText` or `searchOpen`. */
    search: (by: (tasks: TaskState) => TaskState) => tasks.update((taskState) => TaskStateSyntax.search(taskState, by)),
  };
};
export type TaskList = ReturnType<typeof makeTaskList>;
