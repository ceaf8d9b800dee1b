import { array, boolean, family, int64, optional, set, type Type, withDefault } from '../../core/Codec';
import { ClientSendState } from '../communication/ClientSendState';
import { HashTag } from '../shared/HashTag';
import { CommunicationMessageId, TaskId, UserId } from '../shared/Ids';
import { ClientNotificationId, UserClientNotification } from './UserClientNotification';

/** The part of a task's detail that was seen. */
const SeenDetail = family('SeenDetail', {
  Comment: { idx: int64 },
  Log: { idx: int64 },
  Links: { links: set(TaskId) },
});

/** What happened to a message of a task's conversation. */
const CommunicationNotificationType = family('CommunicationNotificationType', {
  MessageSeen: { messageId: CommunicationMessageId, by: UserId },
  MessageStatusChanged: { messageId: CommunicationMessageId, status: ClientSendState },
  HashTagsUpdated: { messageId: CommunicationMessageId, by: UserId, hashTags: withDefault(array(HashTag), []) },
});

/** Pushed when the signed-in user's notifications change, or what was seen of them. */
export const ClientNotification = family('ClientNotification', {
  TaskDetailSeen: { taskId: TaskId, seen: SeenDetail },
  CommunicationNotification: { taskId: TaskId, tpe: CommunicationNotificationType },
  /** `seenBefore` tells that all earlier ones are seen too. */
  UserSeenNotification: { notificationId: ClientNotificationId, seenBefore: boolean },
  /** Everything up to `lastFullAck` is seen. */
  UnSeenCountUpdated: { count: int64, lastFullAck: optional(ClientNotificationId) },
  UserClientNotification,
});
export type ClientNotification = Type<typeof ClientNotification>;
