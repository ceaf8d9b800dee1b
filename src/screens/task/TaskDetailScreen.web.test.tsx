import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { change } from '../../core/change';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, CxId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { taskDefaults } from '../../messages/task/taskDefaults';
import { contactData, contactKey, noContacts, withContact } from '../../services/addressbook/ContactData';
import type { Route } from '../../services/navigation/Route';
import type { OpenTask } from '../../session/task/TaskState';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { taskDetailScreen } from './TaskDetailScreen';

const taskId = 't' as TaskId;
const abId = 'company' as AddressBookId;
const [anna, bob, nobody] = ['anna', 'bob', 'nobody'] as [ContactId, ContactId, ContactId];
const of = (contactId: ContactId): ClientUserTask => ({
  ...{ ...taskDefaults, id: taskId, label: 'Send the offer', due: { due: 0 }, tpe: { __tpe: 'ManualTask' } },
  owner: { __tpe: 'ContactRequestOwner', abId, contactId },
});
const failure = { reason: 'Broken', message: '' } as const;
const { screen: Detail } = taskDetailScreen;

const show = () => {
  const asked: string[] = [];
  const contacts = makeSourceRef(noContacts);
  const storeContact = (contactId: ContactId, name: string) => {
    const contact: Contact = { ...ContactSyntax.blankContact(contactId), tpe: { __tpe: 'Group', name } };
    return contacts.update((all) => withContact(all, contactKey(abId, contactId), contactData(contact)));
  };
  const markContactGone = (contactId: ContactId) =>
    contacts
      .part('failures')
      .update((failures) => new Map(failures).set(contactKey(abId, contactId), { reason: 'Overtaken', message: '' }));
  const route: Route<'TaskDetail'> = { __tpe: 'TaskDetail', taskId };
  const { state } = mountInSession(<Detail route={route} />, {
    state: { connectionId: 'cx' as CxId },
    runtime: {
      navigator: {},
      addressBook: {
        source: contacts.source,
        openContact: (_: AddressBookId, contactId: ContactId) =>
          Effect.andThen(
            Effect.sync(() => asked.push(contactId)),
            contactId === nobody ? markContactGone(contactId) : storeContact(contactId, `Firm ${contactId}`),
          ),
      },
    },
    session: { openTasks: { open: (id: TaskId) => Effect.sync(() => asked.push(id)) } },
  });
  const setOpenTask = (open: OpenTask) =>
    Effect.runPromise(state.part('tasks').update((tasks) => TaskStateSyntax.openTask(tasks, taskId, open)));
  return { asked, setOpenTask, storeContact, state };
};

test('shows a task as soon as the app has it, and lets the user retry a failed load', async () => {
  const { asked, setOpenTask, state } = show();
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  await setOpenTask({ failure });
  await page.getByRole('button', { name: 'Try again' }).click();
  await setOpenTask({ task: of(anna), failure });
  await expect.element(page.getByText('Send the offer')).toBeVisible();
  await page.getByRole('button', { name: 'Try again' }).click();
  expect(asked).toEqual([taskId, anna, taskId]);
  await setOpenTask({ task: of(anna), failure: { ...failure, reason: 'Overtaken' } });
  await expect.element(page.getByText('This task is no longer available.')).toBeVisible();
  await Effect.runPromise(state.update((now) => change(now, { connectionId: undefined })));
  // Without a push connection, the navigation bar explains the failure instead.
  await expect.element(page.getByRole('button', { name: 'Try again' })).not.toBeInTheDocument();
});

test('updates the shown customer when the customer is renamed or replaced', async () => {
  const { setOpenTask, storeContact } = show();
  const customer = (name: string) =>
    expect.element(page.getByRole('button', { name: /Customer/ })).toHaveTextContent(name);
  await setOpenTask({ task: of(anna) });
  await customer('Firm anna');
  await Effect.runPromise(storeContact(anna, 'Anna & Sons'));
  await customer('Anna & Sons');
  await setOpenTask({ task: of(bob) });
  await customer('Firm bob');
  await setOpenTask({ task: of(nobody) });
  await expect.element(page.getByText('No contact')).toBeVisible();
});
