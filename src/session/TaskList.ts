import { change, changeIn } from '../core/change';
import { Logger } from '../core/Logger';
import type { PagedResult } from '../core/PagedQuery';
import { Effect, Result } from '../effect';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import type { TaskQuery } from '../messages/task/TaskQuery';
import { makeLatestOnly } from '../services/latestOnly';
import type { SessionContext } from './SessionContext';
import * as TaskStateSyntax from './TaskStateSyntax';

const pageSize = 10;

/** Fills the task list, and lets the service push what changes in it. */
export const makeTaskList = ({ runtime: { routing }, userId, state }: SessionContext) => {
  const latest = makeLatestOnly<'monitor'>();
  /** A page that comes while the app is not connected would not stay current: the new connection asks again. */
  const takePage = (query: TaskQuery, page: PagedResult<ClientUserTask>) =>
    Effect.gen(function* () {
      const { connectionId, tasks } = yield* state.get;
      if (!connectionId) return Logger.warn('No connection ID');
      if (query !== tasks.submittedQuery) return;
      yield* state.update((held) => changeIn(held, 'tasks', (now) => TaskStateSyntax.appendPage(now, query, page)));
      const monitored = page.next ? change(query, { to: page.result.at(-1)?.due.due }) : query;
      yield* latest('monitor', Effect.ignore(routing.task.monitorTask(tasks.workspace, connectionId, monitored)));
    });

  return {
    /** Begins anew with the first page of the current query. */
    load: Effect.gen(function* () {
      const [query, workspace] = yield* state.modify((held) => {
        const { tasks, today } = held;
        const next = change(TaskStateSyntax.currentQuery(tasks, userId, today), { fullText: tasks.searchText });
        const loading = changeIn(held, 'tasks', (now) => TaskStateSyntax.resetTasks(now, next));
        return [loading, [next, tasks.workspace] as const];
      });
      const page = yield* Effect.result(routing.task.queryTasks(workspace, { query, count: pageSize }));
      if (Result.isFailure(page)) return Logger.warn('Unable to retrieve task stream', page.failure.message);
      yield* takePage(query, page.success);
    }),
  };
};
export type TaskList = ReturnType<typeof makeTaskList>;
