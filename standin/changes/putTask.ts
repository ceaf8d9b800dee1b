import type { ContactId, TaskId } from '../../src/messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../src/messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { Company } from '../company/company';
import { ccId } from '../company/configuration';
import { canSeeTask } from '../getVisibleTask';
import { makeTaskFilter } from '../makeTaskFilter';
import type { Audience } from '../push';

export const clientsWithTaskOpen =
  (taskId: TaskId): Audience =>
  ({ openTasks }) =>
    openTasks.has(taskId);

/** The contacts whose history contains a task: its customer and the contacts related to the customer. */
const contactsOf = ({ contacts }: Company, { owner }: ClientUserTask): ReadonlySet<ContactId> => {
  const contactId = TaskRequestOwnerSyntax.contactId(owner);
  return new Set(contactId && [contactId, ...(contacts.get(contactId)?.relation ?? [])]);
};

/** Stores a task. Pushes it to all clients that show the task, and to those whose task list gains or loses it. */
export const putTask = (company: Company, task: ClientUserTask) => {
  const { id: taskId } = task;
  const before = company.tasks.get(taskId);
  company.tasks.set(taskId, task);
  const [contactsBefore, contactsNow] = [
    before ? contactsOf(company, before) : new Set<ContactId>(),
    contactsOf(company, task),
  ];

  for (const connection of company.channel.connections()) {
    const { taskList, openContacts, openTasks, userId } = connection;
    const person = company.people.get(userId);
    if (!person || !canSeeTask(person, task)) continue;
    const isWanted = taskList ? makeTaskFilter(company, taskList.query, person, taskList.workspaceId) : () => false;
    const [wasListed, isListed] = [before !== undefined && isWanted(before), isWanted(task)];
    const watched = (ids: Iterable<ContactId>) =>
      new Set([...ids].filter((id) => openContacts.has(id)).map((id) => [ccId, id] as const));
    const updateContact = watched(contactsNow);
    const contact = watched([...contactsBefore].filter((id) => !contactsNow.has(id)));
    const tell = (message: Parameters<typeof company.channel.push<'ClientTaskNotification'>>[2]) =>
      company.channel.push((other) => other === connection, 'ClientTaskNotification', message);

    if (wasListed || isListed || openTasks.has(taskId) || updateContact.size > 0) {
      const query = isListed && taskList ? { updateQuery: taskList.query.seq } : {};
      tell({ __tpe: 'UpdateTask', taskId, updateContact, ...query, task });
    }
    if (wasListed && !isListed) {
      tell({ __tpe: 'RemoveFromQuery', taskId, query: taskList!.query.seq, removedTask: task });
    }
    if (contact.size > 0) tell({ __tpe: 'RemoveFromContact', taskId, contact });
  }
};
