import type { ContactId, TaskId } from '../../src/messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../src/messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { Company } from '../company/company';
import { ccId } from '../company/configuration';
import { maySee } from '../getVisibleTask';
import type { Audience } from '../push';
import { taskFilter } from '../taskFilter';

/** The clients that have this task open. */
export const clientsWithTaskOpen =
  (taskId: TaskId): Audience =>
  ({ details }) =>
    details.has(taskId);

/** The contacts whose history contains a task: its customer and the contacts related to the customer. */
const contactsOf = ({ contacts }: Company, { owner }: ClientUserTask): ReadonlySet<ContactId> => {
  const contactId = TaskRequestOwnerSyntax.contactId(owner);
  return new Set(contactId && [contactId, ...(contacts.get(contactId)?.relation ?? [])]);
};

/** Stores a task and pushes it to all clients that show it, or whose list it joins or leaves. */
export const putTask = (company: Company, task: ClientUserTask) => {
  const { id: taskId } = task;
  const before = company.tasks.get(taskId);
  company.tasks.set(taskId, task);
  const [left, now] = [before ? contactsOf(company, before) : new Set<ContactId>(), contactsOf(company, task)];

  for (const connection of company.channel.connections()) {
    const { tasks, contacts, details, userId } = connection;
    const person = company.people.get(userId);
    if (!person || !maySee(person, task)) continue;
    const isWanted = tasks ? taskFilter(company, tasks.query, person, tasks.workspaceId) : () => false;
    const [wasListed, isListed] = [before !== undefined && isWanted(before), isWanted(task)];
    const watched = (ids: Iterable<ContactId>) =>
      new Set([...ids].filter((id) => contacts.has(id)).map((id) => [ccId, id] as const));
    const updateContact = watched(now);
    const contact = watched([...left].filter((id) => !now.has(id)));
    const tell = (message: Parameters<typeof company.channel.push<'ClientTaskNotification'>>[2]) =>
      company.channel.push((other) => other === connection, 'ClientTaskNotification', message);

    if (wasListed || isListed || details.has(taskId) || updateContact.size > 0) {
      const query = isListed && tasks ? { updateQuery: tasks.query.seq } : {};
      tell({ __tpe: 'UpdateTask', taskId, updateContact, ...query, task });
    }
    if (wasListed && !isListed) {
      tell({ __tpe: 'RemoveFromQuery', taskId, query: tasks!.query.seq, removedTask: task });
    }
    if (contact.size > 0) tell({ __tpe: 'RemoveFromContact', taskId, contact });
  }
};
