import { optional, type Type, taggedUnion, tuple } from '../../core/Codec';
import { AddressBookId, ContactId, UserId } from './Ids';

/** The user or contact who requested a task, or who caused a change to it. */
export const TaskRequestOwner = taggedUnion('TaskRequestOwner', {
  Anonymous: {},
  UserRequestOwner: { userId: UserId, contact: optional(tuple(AddressBookId, ContactId)) },
  ContactRequestOwner: { abId: AddressBookId, contactId: ContactId },
});
export type TaskRequestOwner = Type<typeof TaskRequestOwner>;
