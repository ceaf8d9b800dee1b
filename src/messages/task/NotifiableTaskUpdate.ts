import {
  array,
  boolean,
  instant,
  optional,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { AssignableTo } from '../shared/AssignableTo';
import { ClientFileContent } from '../shared/ClientMessageContent';
import { HashTag } from '../shared/HashTag';
import { AddressBookId, CommunicationMessageId, ContactId, HashTagId, TaskId, UserId } from '../shared/Ids';
import { TaskDue } from '../shared/TaskDue';
import { ForwardStatus } from './ForwardStatus';
import { TaskResultType } from './TaskResultType';

const files = withDefault(array(ClientFileContent), []);

/** A change to a task that users get a notification about. */
export const NotifiableTaskUpdate = taggedUnion('NotifiableTaskUpdate', {
  AppendFiles: { file: files },
  UpdateFiles: { files },
  UpdateContact: { contact: optional(tuple(AddressBookId, ContactId)) },
  CallStatusProgress: { newStatus: ForwardStatus },
  AppendCommunicationMessage: { messageId: CommunicationMessageId, outgoing: boolean },
  AssignTask: { assignee: optional(UserId) },
  OfferTask: { ownedBy: UserId },
  ReopenTask: { newDue: instant },
  CloseTask: { result: TaskResultType },
  UpdateFile: { original: ClientFileContent, current: ClientFileContent },
  UpdateTaskDue: { due: TaskDue },
  UpdateAssignableTo: { assignable: optional(AssignableTo) },
  LinkTask: { otherTask: TaskId },
  UnlinkTask: { otherTask: TaskId },
  RemoveTaskHashTags: { hashTags: set(HashTagId) },
  UpdateTaskHashTags: { hashTags: withDefault(array(HashTag), []), append: withDefault(boolean, false) },
  UpdateLabel: { label: text },
});
export type NotifiableTaskUpdate = Type<typeof NotifiableTaskUpdate>;
