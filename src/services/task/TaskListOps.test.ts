import { expect, test } from 'vitest';
import { emptyList, makeQueryPagingService, type PagedList } from '../../core/QueryPagingService';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { taskOrder } from './TaskListOps';

test('adds the next page below the loaded tasks, even if the service sorts tasks with the same due time by other rules', async () => {
  const newestFirst = [4, 3, 2, 1].map(
    (n) => ({ id: `0000000${n}-0000-1000-8000-000000000000`, due: { due: 0 } }) as ClientUserTask,
  );
  const list = makeSourceRef<PagedList<string, ClientUserTask>>(emptyList(''));
  const { nextPage } = makeQueryPagingService({
    ...taskOrder,
    list,
    pageSize: 2,
    requestPage: (request) =>
      Effect.succeed(
        'query' in request ? { result: newestFirst.slice(0, 2), next: 'AQ==' } : { result: newestFirst.slice(2) },
      ),
  });
  await Effect.runPromise(Effect.andThen(nextPage, nextPage));
  expect(list.now().items).toEqual(newestFirst);
});
