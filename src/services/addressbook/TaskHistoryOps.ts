import { makeBatcher } from '../../core/makeBatcher';
import { type ItemOrder, makeQueryPagingService, withoutItem, withPushedItem } from '../../core/QueryPagingService';
import { retryUntilSettled } from '../../core/retryUntilSettled';
import type { SourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { FieldUpdate } from '../../messages/addressbook/FieldUpdate';
import type { TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../messages/task/ClientUserTaskSyntax';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import { allTasksQuery, type ContactRef, type TaskHistoryData } from './ContactData';

interface Options extends ContactRef {
  readonly taskHistory: SourceRef<TaskHistoryData>;
  readonly routing: Pick<AddressBookRouting, 'taskHistory'>;
}

const taskOrder: ItemOrder<ClientUserTask> = {
  compare: ClientUserTaskSyntax.ordering,
  key: ({ id }) => id,
  reverse: true,
};

/** Applies a changed task. During a search, adds no tasks, because only the server can tell whether they match. */
const applyPushedTask = (history: TaskHistoryData, task: ClientUserTask): TaskHistoryData =>
  withPushedItem(history, task, taskOrder, history.query.fullText === undefined);

/** Contact updates that may change which contacts are related, and so whose tasks are listed. */
const relationUpdates: ReadonlySet<FieldUpdate['__tpe']> = new Set(['RelationUpdated', 'Merged', 'Split']);

/** The tasks of one open contact and its related contacts, sorted by due date. */
export const makeTaskHistoryOps = ({ taskHistory, abId, getCurrentId, routing }: Options) => {
  const paging = makeQueryPagingService({
    list: taskHistory,
    pageSize: 50,
    ...taskOrder,
    requestPage: (query) => routing.taskHistory(getCurrentId(), abId, query),
  });
  const reloadTasks = makeBatcher(() => retryUntilSettled(paging.refresh, 'Unable to refresh the tasks of a contact'));
  return {
    loadMore: paging.nextPage,
    refresh: paging.refresh,
    reloadAfterUpdate: (field: FieldUpdate) => (relationUpdates.has(field.__tpe) ? reloadTasks(field) : Effect.void),
    /** Changes the search. The list stays as it is until `loadMore` loads the first page of results. */
    setSearchText: (fullText?: string) =>
      paging.restart(() => (fullText === undefined ? allTasksQuery : { fullText, withRelated: false })),
    applyTask: (task: ClientUserTask) => paging.changeItems((history) => applyPushedTask(history, task)),
    removeTask: (taskId: TaskId) => paging.changeItems((history) => withoutItem(history, taskId, taskOrder)),
  };
};
