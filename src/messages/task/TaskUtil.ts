import { Equal } from '../../effect';
import type { AddressBookId } from '../shared/Ids';
import * as TaskRequestOwnerSyntax from '../shared/TaskRequestOwnerSyntax';
import type { ClientTaskUpdate } from './ClientTaskUpdate';
import type { ClientUserTask } from './ClientUserTask';
import * as TaskAssigneeSyntax from './TaskAssigneeSyntax';

/** The commands that turn one version of a task into another. A customer is named within the given address book. */
export const diffTask = (
  before: ClientUserTask,
  after: ClientUserTask,
  addressBookId: AddressBookId,
): readonly ClientTaskUpdate[] => {
  const { label, assignableTo, due, message, files } = after;
  const assignee = TaskAssigneeSyntax.user(after.assignee);
  const contactId = TaskRequestOwnerSyntax.contactId(after.owner);

  const differs = (field: keyof ClientUserTask) => !Equal.equals(before[field], after[field]);
  const updates: readonly (readonly [boolean, ClientTaskUpdate])[] = [
    [differs('label'), { __tpe: 'UpdateLabel', label }],
    [differs('assignableTo'), { __tpe: 'UpdateAssignableTo', ...(assignableTo && { assignable: assignableTo }) }],
    [differs('assignee'), { __tpe: 'AssignTask', ...(assignee && { assignee }) }],
    [differs('due'), { __tpe: 'UpdateTaskDue', due }],
    [
      TaskRequestOwnerSyntax.contactId(before.owner) !== contactId,
      { __tpe: 'UpdateContact', ...(contactId && { contact: [addressBookId, contactId] as const }) },
    ],
    [differs('message'), { __tpe: 'UpdateTextContent', ...(message && { message }) }],
    [differs('files'), { __tpe: 'UpdateFiles', files }],
  ];
  return updates.filter(([changed]) => changed).map(([, update]) => update);
};
