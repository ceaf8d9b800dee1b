import { isDeepEqual } from '../../core/isDeepEqual';
import type { AddressBookId } from '../shared/Ids';
import * as TaskRequestOwnerSyntax from '../shared/TaskRequestOwnerSyntax';
import type { ClientTaskUpdate } from './ClientTaskUpdate';
import type { ClientUserTask } from './ClientUserTask';
import * as TaskAssigneeSyntax from './TaskAssigneeSyntax';

/** The fields of a task that users can edit. */
export type EditedTask = Pick<
  ClientUserTask,
  'label' | 'assignableTo' | 'assignee' | 'due' | 'owner' | 'message' | 'files'
>;

/** Returns the updates that turn `before` into `after`. `addressBookId` is the address book of a new customer. */
export const diffTask = (
  before: ClientUserTask,
  after: ClientUserTask,
  addressBookId: AddressBookId,
): readonly ClientTaskUpdate[] => {
  const { label, assignableTo, due, message, files } = after;
  const assignee = TaskAssigneeSyntax.user(after.assignee);
  const contactId = TaskRequestOwnerSyntax.contactId(after.owner);

  const differs = (field: keyof EditedTask) => !isDeepEqual(before[field], after[field]);
  const updates: { readonly [K in keyof EditedTask]-?: readonly [boolean, ClientTaskUpdate] } = {
    label: [differs('label'), { __tpe: 'UpdateLabel', label }],
    assignableTo: [
      differs('assignableTo'),
      { __tpe: 'UpdateAssignableTo', ...(assignableTo && { assignable: assignableTo }) },
    ],
    assignee: [differs('assignee'), { __tpe: 'AssignTask', ...(assignee && { assignee }) }],
    due: [differs('due'), { __tpe: 'UpdateTaskDue', due }],
    owner: [
      TaskRequestOwnerSyntax.contactId(before.owner) !== contactId,
      { __tpe: 'UpdateContact', ...(contactId && { contact: [addressBookId, contactId] as const }) },
    ],
    message: [differs('message'), { __tpe: 'UpdateTextContent', ...(message && { message }) }],
    files: [differs('files'), { __tpe: 'UpdateFiles', files }],
  };
  return Object.values(updates).flatMap(([changed, update]) => (changed ? [update] : []));
};
