import { expect, test } from 'vitest';
import { untilSettled } from '../../../test/untilSettled';
import { change } from '../../core/change';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, CxId, TaskId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { taskDefaults } from '../../messages/task/taskDefaults';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { makeTaskService } from './TaskService';

const id = <A extends Id>(n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000` as A;
const [me, firm, connectionId] = [id<UserId>(1), id<AddressBookId>(2), id<CxId>(3)];
const [workspaceId, ann, before] = [id<WorkspaceId>(4), id<ContactId>(5), id<ContactId>(6)];
const task = (n: number, contactId: ContactId): ClientUserTask => ({
  ...{ ...taskDefaults, id: id<TaskId>(n), label: '', due: { due: n } },
  ...{ owner: { __tpe: 'ContactRequestOwner', abId: firm, contactId }, tpe: { __tpe: 'CallTask' } as never },
});

test("loads the tasks of the user's workspace with their customers, and subscribes to changes", async () => {
  const asked: unknown[] = [];
  const pages = [{ result: [task(10, ann), task(11, ann)], next: 'AQ==' }, { result: [task(12, before)] }];
  const contact: Contact = { ...ContactSyntax.blankContact(ann), merged: new Set([before]) };
  const note =
    <A>(name: string, answer: () => A) =>
    (...args: readonly unknown[]) =>
      Effect.sync(() => {
        asked.push([name, ...args]);
        return answer();
      });
  const { state, getConfiguration, taskListOps } = await Effect.runPromise(
    makeTaskService({
      task: { queryTasks: note('query', () => pages.shift()!), monitorTask: note('monitor', () => undefined) },
      addressBook: { getContacts: note('contacts', () => [contact]) },
    }),
  );
  expect(asked.splice(0)).toEqual([]);

  await Effect.runPromise(taskListOps.nextPage);
  await untilSettled();
  expect(asked.splice(0)).toEqual([
    ['query', undefined, { query: TaskQuerySyntax.empty, count: 30 }],
    ['contacts', firm, 'plain', [ann]],
  ]);
  expect(state.now().pane.contacts).toEqual(new Map([ann, before].map((known) => [known, contact])));

  const user = UserInfoSyntax.makeInvitedUser(me, 'me@firm.cz');
  const open = { __tpe: 'Workspace', workspaceId, since: 0, status: { __tpe: 'Open' } } as const;
  const configurations = change(await Effect.runPromise(getConfiguration.get), {
    ...{ connectionId, user, userStates: new Map([[me, open as never]]) },
  });
  await Effect.runPromise(state.update((tasks) => ({ ...tasks, configurations })));
  await Effect.runPromise(taskListOps.nextPage);
  expect(asked).toEqual([
    ['monitor', workspaceId, connectionId, TaskQuerySyntax.empty],
    ['query', workspaceId, { page: 'AQ==', count: 25 }],
  ]);
});
