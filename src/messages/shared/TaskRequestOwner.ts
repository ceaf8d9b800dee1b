import { family, optional, type Type, tuple } from '../../core/Codec';
import { AddressBookId, ContactId, UserId } from './Ids';

/** The user or contact who requested a task, or who caused a change to it. */
export const TaskRequestOwner = family('TaskRequestOwner', {
  Anonymous: {},
  UserRequestOwner: { userId: UserId, contact: optional(tuple(AddressBookId, ContactId)) },
  ContactRequestOwner: { abId: AddressBookId, contactId: ContactId },
});
export type TaskRequestOwner = Type<typeof TaskRequestOwner>;
