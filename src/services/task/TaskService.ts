import { change, changeField } from '../../core/change';
import { emptyList, type PagedList } from '../../core/QueryPagingService';
import { makeSourceRef } from '../../core/SourceRef';
import { startUnscoped } from '../../core/work';
import { Clock, Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskQuery } from '../../messages/task/TaskQuery';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import * as UserInSyntax from '../../messages/user/UserInSyntax';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { TaskRouting } from '../api/TaskRouting';
import { makeTaskListOps } from './TaskListOps';
import { initialTaskServiceState } from './TaskServiceState';

interface Routing {
  readonly task: Pick<TaskRouting, 'queryTasks' | 'monitorTask'>;
  readonly addressBook: Pick<AddressBookRouting, 'getContacts'>;
}

const [firstPageSize, nextPageSize] = [30, 25];

/** Loads tasks and their customers for a future task pane. Sends nothing until a page is requested. */
export const makeTaskService = (routing: Routing) =>
  Effect.map(Clock.currentTimeMillis, (created) => {
    const state = makeSourceRef(initialTaskServiceState(created));
    const addContacts = (added: Iterable<readonly [ContactId, Contact | undefined]>) =>
      state
        .part('pane')
        .update((pane) => changeField(pane, 'contacts', (contacts) => new Map([...contacts, ...added])));

    /** Loads the customers of the tasks, except for those requested before. */
    const loadCustomers = (tasks: readonly ClientUserTask[]) =>
      Effect.gen(function* () {
        const { contacts } = state.now().pane;
        const owners = tasks.flatMap(({ owner }) => {
          const contact = TaskRequestOwnerSyntax.contact(owner);
          return contact && !contacts.has(contact[1]) ? [contact] : [];
        });
        yield* addContacts(owners.map(([, contactId]) => [contactId, undefined]));
        const addressBookIds = new Set(owners.map(([abId]) => abId));
        const load = Effect.forEach(addressBookIds, (abId) => {
          const ids = new Set(owners.flatMap(([at, contactId]) => (at === abId ? [contactId] : [])));
          return Effect.flatMap(
            Effect.orElseSucceed(routing.addressBook.getContacts(abId, 'plain', [...ids]), () => []),
            (found) =>
              addContacts(found.flatMap((contact) => [contact.id, ...contact.merged].map((id) => [id, contact]))),
          );
        });
        yield* startUnscoped(load, 'Failed to load the customers of tasks');
      });

    return {
      state,
      getConfiguration: { get: Effect.map(state.get, ({ configurations }) => configurations) },
      taskListOps: makeTaskListOps({
        list: makeSourceRef<PagedList<TaskQuery, ClientUserTask>>(emptyList(TaskQuerySyntax.empty)),
        pageSize: firstPageSize,
        getCurrentQuery: () => {
          const { configurations, pane } = state.now();
          const { connectionId, user, userStates } = configurations;
          const userIn = user && userStates.get(user.id);
          return { connectionId, workspaceId: userIn && UserInSyntax.openWorkspaceId(userIn), query: pane.query.query };
        },
        monitorTask: routing.task.monitorTask,
        queryTasks: (workspaceId, page) =>
          Effect.tap(
            routing.task.queryTasks(
              workspaceId,
              'query' in page
                ? { query: change(page.query, { to: undefined }), count: firstPageSize }
                : { ...page, count: nextPageSize },
            ),
            ({ result }) => loadCustomers(result),
          ),
      }),
    };
  });
