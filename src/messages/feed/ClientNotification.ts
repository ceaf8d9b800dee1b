import { array, boolean, int64, optional, set, type Type, taggedUnion, withDefault } from '../../core/Codec';
import { ClientSendState } from '../communication/ClientSendState';
import { HashTag } from '../shared/HashTag';
import { CommunicationMessageId, TaskId, UserId } from '../shared/Ids';
import { ClientNotificationId, UserClientNotification } from './UserClientNotification';

/** What the user has seen in a task: the comment or log entry with the index `idx`, or some linked tasks. */
const SeenDetail = taggedUnion('SeenDetail', {
  Comment: { idx: int64 },
  Log: { idx: int64 },
  Links: { links: set(TaskId) },
});

/** An event that concerns a message in a task's conversation. */
const CommunicationNotificationType = taggedUnion('CommunicationNotificationType', {
  MessageSeen: { messageId: CommunicationMessageId, by: UserId },
  MessageStatusChanged: { messageId: CommunicationMessageId, status: ClientSendState },
  HashTagsUpdated: { messageId: CommunicationMessageId, by: UserId, hashTags: withDefault(array(HashTag), []) },
});

/**
 * Pushed when the app connects, when the signed-in user gets a notification, when this user has seen notifications or
 * part of a task, and when a message in a task's conversation changes.
 */
export const ClientNotification = taggedUnion('ClientNotification', {
  TaskDetailSeen: { taskId: TaskId, seen: SeenDetail },
  CommunicationNotification: { taskId: TaskId, tpe: CommunicationNotificationType },
  /** If `seenBefore`, all earlier notifications have been seen as well. */
  UserSeenNotification: { notificationId: ClientNotificationId, seenBefore: boolean },
  /** All notifications up to `lastFullAck` have been seen. */
  UnSeenCountUpdated: { count: int64, lastFullAck: optional(ClientNotificationId) },
  UserClientNotification,
});
export type ClientNotification = Type<typeof ClientNotification>;
