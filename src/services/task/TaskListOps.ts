import type { PagedQuery, PagedResult } from '../../core/PagedQuery';
import { type ItemOrder, makeQueryPagingService, type PagedList } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
import { Deferred, Effect, Option, Result } from '../../effect';
import type { CxId, WorkspaceId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../messages/task/ClientUserTaskSyntax';
import type { TaskQuery } from '../../messages/task/TaskQuery';
import type { TaskRouting } from '../api/TaskRouting';

export const taskOrder: ItemOrder<ClientUserTask> = { compare: ClientUserTaskSyntax.ordering, key: ({ id }) => id };

interface Options<Q extends TaskQuery> {
  readonly list: SourceRef<PagedList<Q, ClientUserTask>>;
  /** Returns the current query and workspace, and the push connection that receives the changes. */
  readonly getCurrentQuery: () => {
    readonly query: TaskQuery;
    readonly workspaceId: WorkspaceId | undefined;
    readonly connectionId: CxId | undefined;
  };
  readonly queryTasks: (
    workspaceId: WorkspaceId | undefined,
    page: PagedQuery<TaskQuery>,
  ) => Effect.Effect<PagedResult<ClientUserTask>, RequestFailure>;
  readonly monitorTask: TaskRouting['monitorTask'];
  readonly pageSize: number;
  readonly maxReloadCount?: number;
}

/**
 * How long (ms) the first page and later pages wait for the subscription to changes. If it takes longer, all pages are
 * loaded a second time. Later pages are prefetched, so they can wait longer to avoid that.
 */
const [firstPageWaitMs, nextPageWaitMs] = [500, 3000];

/** Loads a list of tasks page by page, and subscribes to changes of the loaded tasks. */
export const makeTaskListOps = <Q extends TaskQuery>(options: Options<Q>) => {
  const { list, getCurrentQuery, queryTasks, monitorTask } = options;
  /** Completes when the subscription to changes is active, or after a timeout. */
  let untilSubscribed: Effect.Effect<void> = Effect.void;
  /** Whether a page was requested before the subscription was active, so that changes may have been missed. */
  let mayHaveMissedChanges = false;
  const paging = makeQueryPagingService({
    ...options,
    ...taskOrder,
    requestPage: (page: PagedQuery<Q>) =>
      Effect.gen(function* () {
        yield* untilSubscribed;
        const { query, workspaceId } = getCurrentQuery();
        return yield* queryTasks(workspaceId, 'query' in page ? { ...page, query } : page);
      }),
  });
  /** Subscribes to changes of all tasks that match the query, or only of those up to `last`. */
  const subscribeToChanges = (last?: ClientUserTask) =>
    Effect.suspend(() => {
      const { query, workspaceId, connectionId } = getCurrentQuery();
      const followed = last ? { ...query, to: last.due.due } : query;
      return connectionId ? monitorTask(workspaceId, connectionId, followed) : Effect.void;
    });

  /** Subscribes to changes before requesting a page, so that none is missed. Then limits them to the loaded tasks. */
  const loadWithSubscription = (read: Effect.Effect<void, RequestFailure>, waitMs: number) =>
    Effect.gen(function* () {
      const answered = Deferred.makeUnsafe<void>();
      untilSubscribed = Effect.map(Effect.timeoutOption(Deferred.await(answered), waitMs), (inTime) => {
        untilSubscribed = Effect.void;
        mayHaveMissedChanges ||= Option.isNone(inTime);
      });
      const monitoring = Effect.ensuring(Effect.result(subscribeToChanges()), Deferred.succeed(answered, undefined));
      const [monitored] = yield* Effect.all([monitoring, read], { concurrency: 'unbounded' });
      if (list.now().pages.__tpe === 'Failed') return;
      if (Result.isFailure(monitored)) return yield* Effect.fail(monitored.failure);
      if (mayHaveMissedChanges) yield* paging.reload;
      mayHaveMissedChanges = false;
      const { pages, lastFetched } = list.now();
      if (pages.__tpe === 'More') yield* subscribeToChanges(lastFetched);
    });
  return {
    query: paging.restart,
    /** Fails if the tasks cannot be loaded or, like `nextPage`, if subscribing to changes fails. */
    read: loadWithSubscription(paging.reload, firstPageWaitMs),
    nextPage: loadWithSubscription(paging.nextPage, nextPageWaitMs),
  };
};
