import { optional, type Type, taggedUnion, text } from '../../core/Codec';
import { fileName } from '../../core/fileNames';
import { TaskId, UserId, WorkspaceId } from '../shared/Ids';
import { TaskRequestOwner } from '../shared/TaskRequestOwner';
import { NotifiableCommunicationNotification } from '../task/NotifiableCommunicationNotification';
import { NotifiableTaskUpdate } from '../task/NotifiableTaskUpdate';
import { TaskType } from '../task/TaskType';

const task = { taskId: TaskId, workspaceId: optional(WorkspaceId) };

/** The event that a notification reports. Every event concerns a task. */
export const UserNotificationType = taggedUnion('UserNotificationType', {
  CommentAppended: { ...task, by: optional(UserId), fileName: optional(fileName) },
  TaskCreated: { ...task, by: optional(UserId), label: text, tpe: TaskType },
  TaskConversationUpdated: { ...task, by: TaskRequestOwner, update: NotifiableCommunicationNotification },
  TaskUpdated: { ...task, by: TaskRequestOwner, update: NotifiableTaskUpdate },
  TaskContentUpdated: { ...task, by: TaskRequestOwner },
});
export type UserNotificationType = Type<typeof UserNotificationType>;
