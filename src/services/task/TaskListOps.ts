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
  /** What the service is asked for now, and which connection it tells of changes. */
  readonly asked: () => {
    readonly query: TaskQuery;
    readonly workspaceId: WorkspaceId | undefined;
    readonly connectionId: CxId | undefined;
  };
  readonly queryTasks: (
    workspaceId: WorkspaceId | undefined,
    page: PagedQuery<TaskQuery>,
  ) => Effect.Effect<PagedResult<ClientUserTask>, RequestFailure>;
  readonly monitorTask: TaskRouting['monitorTask'];
  readonly count: number;
  readonly countAgain?: number;
}

/**
 * In milliseconds: how long a page waits for the request by which its changes are pushed. If that takes longer, all is read again. The
 * first page is looked for; the others are asked for ahead, and a slow line has better things to do than to bring all twice.
 */
const [patience, patienceAhead] = [500, 3000];

/** A list of tasks, page by page. What changes in it is pushed. */
export const makeTaskListOps = <Q extends TaskQuery>(options: Options<Q>) => {
  const { list, asked, queryTasks, monitorTask } = options;
  /** Ends once changes are pushed, or after a while. */
  let ready: Effect.Effect<void> = Effect.void;
  /** A page did not wait for that, so something may have been missed. */
  let isUnsure = false;
  const paging = makeQueryPagingService({
    ...options,
    ...taskOrder,
    ask: (page: PagedQuery<Q>) =>
      Effect.gen(function* () {
        yield* ready;
        const { query, workspaceId } = asked();
        return yield* queryTasks(workspaceId, 'query' in page ? { ...page, query } : page);
      }),
  });
  const monitor = (last?: ClientUserTask) =>
    Effect.suspend(() => {
      const { query, workspaceId, connectionId } = asked();
      const followed = last ? { ...query, to: last.due.due } : query;
      return connectionId ? monitorTask(workspaceId, connectionId, followed) : Effect.void;
    });

  /** What changes is pushed before a page is asked for, if that does not take long; then only what is listed. */
  const monitored = (read: Effect.Effect<void, RequestFailure>, patience: number) =>
    Effect.gen(function* () {
      const answered = Deferred.makeUnsafe<void>();
      ready = Effect.map(Effect.timeoutOption(Deferred.await(answered), patience), (inTime) => {
        ready = Effect.void;
        isUnsure ||= Option.isNone(inTime);
      });
      const monitoring = Effect.ensuring(Effect.result(monitor()), Deferred.succeed(answered, undefined));
      const [monitored] = yield* Effect.all([monitoring, read], { concurrency: 'unbounded' });
      if (list.now().pages.__tpe === 'Failed') return;
      if (Result.isFailure(monitored)) return yield* Effect.fail(monitored.failure);
      if (isUnsure) yield* paging.read;
      isUnsure = false;
      const { pages, end } = list.now();
      if (pages.__tpe === 'More') yield* monitor(end);
    });
  return {
    query: paging.query,
    /** Both fail when it is not sure that changes are pushed; the first also when it could not be read. */
    read: monitored(paging.read, patience),
    nextPage: monitored(paging.nextPage, patienceAhead),
  };
};
