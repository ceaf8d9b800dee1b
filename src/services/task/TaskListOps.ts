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

export const taskOrder: ItemOrder<ClientUserTask> = {
  compare: ClientUserTaskSyntax.ordering,
  key: ({ id }) => id,
  // The service may sort tasks with the same due time by other rules than `compare`.
  comparePaged: (a, b) => a.due.due - b.due.due,
};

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
}

/**
 * How long (ms) the first page and later pages wait for the subscription to changes. If subscribing takes longer,
 * changes may be missed, so all pages are loaded again. Later pages are prefetched, so they can wait longer.
 */
const [firstPageWaitMs, nextPageWaitMs] = [500, 3000];

/** Loads a list of tasks page by page, and subscribes to changes of the loaded tasks. */
export const makeTaskListOps = <Q extends TaskQuery>(options: Options<Q>) => {
  const { list, getCurrentQuery, queryTasks, monitorTask } = options;
  /** Completes when the request to subscribe to changes has ended, or after a timeout. */
  let untilSubscribed: Effect.Effect<void> = Effect.void;
  /** Whether a page was requested without an active subscription, so that changes may have been missed. */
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
  /** Subscribes to changes to all tasks that match the query, or only to those up to `last`. */
  const subscribeToChanges = (last?: ClientUserTask) =>
    Effect.suspend(() => {
      const { query, workspaceId, connectionId } = getCurrentQuery();
      const followed = last ? { ...query, to: last.due.due } : query;
      return connectionId ? monitorTask(workspaceId, connectionId, followed) : Effect.void;
    });

  /**
   * Subscribes to changes before requesting a page, so that no change is missed. Afterwards, limits the subscription to
   * the loaded tasks.
   */
  const loadWithSubscription = (load: Effect.Effect<void, RequestFailure>, waitMs: number) =>
    Effect.gen(function* () {
      const subscribed = Deferred.makeUnsafe<void>();
      untilSubscribed = Effect.map(Effect.timeoutOption(Deferred.await(subscribed), waitMs), (inTime) => {
        untilSubscribed = Effect.void;
        mayHaveMissedChanges ||= Option.isNone(inTime);
      });
      const monitoring = Effect.ensuring(Effect.result(subscribeToChanges()), Deferred.succeed(subscribed, undefined));
      const [subscription] = yield* Effect.all([monitoring, load], { concurrency: 'unbounded' });
      if (list.now().pages.__tpe === 'Failed') return;
      mayHaveMissedChanges ||= Result.isFailure(subscription);
      if (Result.isFailure(subscription)) return yield* Effect.fail(subscription.failure);
      if (mayHaveMissedChanges) yield* paging.reload;
      mayHaveMissedChanges = false;
      const { pages, lastFetchedItem } = list.now();
      if (pages.__tpe === 'More') yield* subscribeToChanges(lastFetchedItem);
    });
  return {
    /** Changes the query. The previous tasks stay listed until the first page of the new query is loaded. */
    restart: paging.restart,
    /**
     * Loads the first page, or reloads all pages that are already loaded. Fails if the tasks cannot be loaded, or if
     * subscribing to changes fails.
     */
    reload: loadWithSubscription(paging.reload, firstPageWaitMs),
    nextPage: loadWithSubscription(paging.nextPage, nextPageWaitMs),
  };
};
