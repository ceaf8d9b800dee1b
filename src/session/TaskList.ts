import { change, changeIn } from '../core/change';
import { Logger } from '../core/Logger';
import { makeLatestOnly } from '../core/latestOnly';
import type { PagedQuery, PagedResult } from '../core/PagedQuery';
import { canLoad, loading } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import { follow } from '../core/SourceRef';
import { untilAnswered } from '../core/untilAnswered';
import { Deferred, Effect, Option, Result } from '../effect';
import type { SavedQueryId } from '../messages/shared/Ids';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import type { TaskQuery } from '../messages/task/TaskQuery';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';
import type { TaskState } from './TaskState';
import * as TaskStateSyntax from './TaskStateSyntax';

const pageSize = 10;
/** As many at most are asked for at once when the list is read again. */
const countAgain = 50;
/** How long a page waits for the request by which its changes are pushed. */
const patience = '500 millis';
type PageRequest = Effect.Effect<PagedResult<ClientUserTask>, RequestFailure>;

/** Until the saved queries have come, nobody but who looks at the list knows what it should show. */
const isWanted = ({ tasks, navigationState }: MainScreenState) =>
  tasks.allQueriesReceived || navigationState.some(({ __tpe }) => __tpe === 'Tasks');

/** Fills the task list, and lets the service push what changes in it. */
export const makeTaskList = ({ runtime: { routing }, userId, state, run }: SessionContext) => {
  const latest = makeLatestOnly<'read'>();
  const update = (by: (tasks: TaskState) => TaskState) => state.update((held) => changeIn(held, 'tasks', by));

  /** Yields nothing if it did not come. */
  const takePage = (query: TaskQuery, request: PageRequest, failed: string) =>
    Effect.gen(function* () {
      yield* update(TaskStateSyntax.pageAsked);
      const answer = yield* Effect.result(request);
      if (Result.isFailure(answer)) {
        Logger.warn(failed, answer.failure.message);
        yield* update((tasks) => TaskStateSyntax.pageFailed(tasks, query, answer.failure));
        return undefined;
      }
      yield* update((tasks) => TaskStateSyntax.appendPage(tasks, query, answer.success));
      return answer.success;
    });

  const monitor = (query: TaskQuery) =>
    Effect.suspend(() => {
      const { connectionId, tasks } = state.now();
      return connectionId ? routing.task.monitorTask(tasks.workspace, connectionId, query) : Effect.void;
    });
  /** Yields what the list is to show now, and what brings it. */
  const submit = Effect.gen(function* () {
    const [before, tasks] = yield* state.modify((held) => {
      const submitted = changeIn(held, 'tasks', (now) => TaskStateSyntax.submitQuery(now, userId, held.today));
      return [submitted, [held.tasks, submitted.tasks] as const];
    });
    const query = tasks.submittedQuery!;
    // Who has read on goes on reading there.
    const loaded = before.submittedQuery?.seq === query.seq ? tasks.taskList.length : 0;
    const ask = (page: PagedQuery<TaskQuery>) => routing.task.queryTasks(tasks.workspace, page);
    const sizeAfter = (read: number) => Math.max(pageSize, Math.min(countAgain, loaded - read));
    const readOn = (read: PagedResult<ClientUserTask>): PageRequest =>
      read.next && read.result.length < loaded
        ? Effect.flatMap(ask({ page: read.next, count: sizeAfter(read.result.length) }), (page) =>
            readOn({ ...page, result: [...read.result, ...page.result] }),
          )
        : Effect.succeed(read);
    const request = Effect.flatMap(ask({ query, count: sizeAfter(0) }), readOn);
    return [query, takePage(query, request, 'Unable to retrieve task stream')] as const;
  });

  /** A page did not wait until its changes were pushed, so something may have been missed. */
  let isUnsure = false;
  /** What changes in the list is pushed before a page is asked for, if that does not take long; then only what is listed. */
  const takeMonitored = (query: TaskQuery, take: ReturnType<typeof takePage>) =>
    Effect.gen(function* () {
      const answered = Deferred.makeUnsafe<void>();
      const monitoring = Effect.ensuring(Effect.result(monitor(query)), Deferred.succeed(answered, undefined));
      const taking = Effect.gen(function* () {
        const inTime = yield* Effect.timeoutOption(Deferred.await(answered), patience);
        if (Option.isNone(inTime)) isUnsure = true;
        return yield* take;
      });
      const [monitored, taken] = yield* Effect.all([monitoring, taking], { concurrency: 'unbounded' });
      if (!taken) return;
      if (Result.isFailure(monitored)) return yield* Effect.fail(monitored.failure);
      const page = isUnsure ? yield* Effect.flatMap(submit, ([, again]) => again) : taken;
      if (!page) return;
      isUnsure = false;
      if (page.next) yield* monitor(change(query, { to: state.now().tasks.taskList.at(-1)?.due.due }));
    });

  const loadOnce = Effect.gen(function* () {
    yield* takeMonitored(...(yield* submit));
    const { taskList, pages } = state.now().tasks;
    // Nobody sees that something is missing in a list that is there.
    if (taskList.length > 0 && pages.__tpe === 'Failed') yield* Effect.fail(pages.failure);
  });
  const untilMonitored = untilAnswered(loadOnce, 'Unable to monitor tasks');
  const load = latest('read', untilMonitored);

  return {
    /** Reads the list anew whenever its query or the connection is another one, for as long as it runs. */
    keepCurrent: Effect.suspend(() => {
      let read: { readonly seq?: number; readonly connection?: MainScreenState['connectionId'] } = {};
      return follow(state.source, (held) => {
        const { querySeq: seq } = held.tasks;
        const connection = held.connectionId ?? read.connection;
        if (!isWanted(held) || (seq === read.seq && connection === read.connection)) return Effect.void;
        read = { seq, connection };
        return run(load, 'Failed to load the task list');
      });
    }),
    /** For the end of the list, and to try again after a failure. */
    loadMore: Effect.gen(function* () {
      const { pages, submittedQuery, nextPageToken, workspace } = yield* state.modify((held) => [
        changeIn(held, 'tasks', (tasks) => (canLoad(tasks.pages) ? change(tasks, { pages: loading }) : tasks)),
        held.tasks,
      ]);
      if (!canLoad(pages)) return;
      if (!submittedQuery || !nextPageToken) return yield* load;
      const request = routing.task.queryTasks(workspace, { page: nextPageToken, count: pageSize });
      const page = takeMonitored(submittedQuery, takePage(submittedQuery, request, 'Unable to retrieve more tasks'));
      yield* latest(
        'read',
        Effect.catch(page, () => untilMonitored),
      );
    }),

    /** For the moment at which its screen opens. */
    open: update(TaskStateSyntax.openList),
    /** Without an id the user's own open tasks are chosen. */
    selectQuery: (queryId?: SavedQueryId) => update((tasks) => TaskStateSyntax.selectQuery(tasks, queryId)),
    /** Takes over a change of `searchText` or `searchOpen`. */
    search: (by: (tasks: TaskState) => TaskState) => update((tasks) => TaskStateSyntax.search(tasks, by)),
  };
};
export type TaskList = ReturnType<typeof makeTaskList>;
