import { boolean, family, map, optional, type Type, text } from '../../core/Codec';
import { RoomGroupId, UserId } from '../shared/Ids';
import { ClientRoomMessage, ClientRoomMessageId } from './ClientRoomMessage';
import { RoomId } from './RoomId';
import { RoomInfo, Unread } from './RoomInfo';

/** Pushed when something happens in the chat between colleagues. */
export const ClientMessageUpdate = family('ClientMessageUpdate', {
  RoomUpdated: { room: RoomGroupId, label: text, owner: optional(UserId), archived: boolean },
  RoomMessageRead: { room: RoomGroupId, by: UserId, lastMessageId: ClientRoomMessageId },
  UserInvited: { room: RoomGroupId, userId: UserId, invitedBy: UserId, label: text },
  /** `clientId` is the id under which the sender's app showed the message before. */
  MessagePublished: { msg: ClientRoomMessage, clientId: ClientRoomMessageId },
  UserSubscriptionChanged: { room: RoomGroupId, userId: UserId, subscribed: boolean, moderator: boolean },
  /** `by` has read what `from` wrote. */
  PrivateMessageRead: { from: UserId, by: UserId, lastMessageId: ClientRoomMessageId },
  UserTyping: { roomId: RoomId, userId: UserId },
  /** All there is: every group room, and the colleagues whose messages are unread. */
  MessagingStateUpdate: { rooms: map(RoomGroupId, RoomInfo), privateUnread: map(UserId, Unread) },
});
export type ClientMessageUpdate = Type<typeof ClientMessageUpdate>;
