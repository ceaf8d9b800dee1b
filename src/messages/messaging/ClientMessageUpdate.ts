import { boolean, map, optional, type Type, taggedUnion, text } from '../../core/Codec';
import { RoomGroupId, UserId } from '../shared/Ids';
import { ClientRoomMessage, ClientRoomMessageId } from './ClientRoomMessage';
import { RoomId } from './RoomId';
import { RoomInfo, Unread } from './RoomInfo';

/** Pushed when something happens in a chat between colleagues. */
export const ClientMessageUpdate = taggedUnion('ClientMessageUpdate', {
  RoomUpdated: { room: RoomGroupId, label: text, owner: optional(UserId), archived: boolean },
  RoomMessageRead: { room: RoomGroupId, by: UserId, lastMessageId: ClientRoomMessageId },
  UserInvited: { room: RoomGroupId, userId: UserId, invitedBy: UserId, label: text },
  /** `clientId` is the id that the sender's app gave the message before the server stored it. */
  MessagePublished: { msg: ClientRoomMessage, clientId: ClientRoomMessageId },
  UserSubscriptionChanged: { room: RoomGroupId, userId: UserId, subscribed: boolean, moderator: boolean },
  /** The user `by` has read the messages of `from`. */
  PrivateMessageRead: { from: UserId, by: UserId, lastMessageId: ClientRoomMessageId },
  UserTyping: { roomId: RoomId, userId: UserId },
  /** Pushed when the app connects: the user's group rooms, and the unread private messages from each colleague. */
  MessagingStateUpdate: { rooms: map(RoomGroupId, RoomInfo), privateUnread: map(UserId, Unread) },
});
export type ClientMessageUpdate = Type<typeof ClientMessageUpdate>;
