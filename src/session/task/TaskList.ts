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

/** Until the saved queries have come, nobody but who looks at the list knows what it should show. */
const isWanted = ({ tasks, navigationState }: MainScreenState) =>
  tasks.allQueriesReceived || navigationState.some(({ __tpe }) => __tpe === 'Tasks');

/** Fills the task list, and lets the service push what changes in it. */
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
    // Only where nothing is listed does the user see that it could not be read.
    return items.length === 0 && pages.__tpe === 'Failed' ? Effect.void : Effect.fail(failure);
  });
  const untilRead = untilAnswered(readOnce, 'Unable to monitor tasks');
  /** Without an answer a query may yet be taken after newer ones, and the changes of another list be pushed. */
  const readAnew = Effect.suspend(() =>
    run(latest('anew', Effect.delay(latest('read', untilRead), timeToArrive)), 'Failed to load the task list anew'),
  );

  return {
    /** Reads the list anew whenever its query or the connection is another one, for as long as it runs. */
    keepCurrent: Effect.suspend(() => {
      let known: { readonly seq?: number; readonly connection?: MainScreenState['connectionId'] } = {};
      return follow(state.source, (main) => {
        const { querySeq: seq } = main.tasks;
        const connection = main.connectionId ?? known.connection;
        if (!isWanted(main) || (seq === known.seq && connection === known.connection)) return Effect.void;
        const wanted = TaskStateSyntax.listedQuery(main.tasks, userId, main.today);
        // Who has read on goes on reading there.
        const isSame = seq === known.seq && same(wanted, main.tasks.taskList.query);
        known = { seq, connection };
        return Effect.andThen(
          isSame ? Effect.void : query(() => wanted),
          run(latest('read', untilRead), 'Failed to load the task list'),
        );
      });
    }),
    /** For the end of the list, and to try again after a failure. */
    loadMore: Effect.suspend(() =>
      canLoad(list.now().pages)
        ? latest(
            'read',
            Effect.catch(nextPage, () => untilRead),
          )
        : Effect.void,
    ),

    /** For the moment at which its screen opens. */
    open: tasks.update(TaskStateSyntax.openList),
    /** Without an id the user's own open tasks are chosen. */
    selectQuery: (queryId?: SavedQueryId) =>
      tasks.update((taskState) => TaskStateSyntax.selectQuery(taskState, queryId)),
    /** Takes over a change of `searchText` or `searchOpen`. */
    search: (by: (tasks: TaskState) => TaskState) => tasks.update((taskState) => TaskStateSyntax.search(taskState, by)),
  };
};
export type TaskList = ReturnType<typeof makeTaskList>;
