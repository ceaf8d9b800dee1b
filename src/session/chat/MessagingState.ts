import type { Member } from '../../core/Codec';
import type { ClientMessageUpdate } from '../../messages/messaging/ClientMessageUpdate';
import type { ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';
import type { ChatState } from './ChatState';
import type { Notification, RoomNotification } from './Notification';

/** Who was typing at the last look, who has typed since then, and who has sent it. */
export type TypingMarks = ReadonlyMap<UserId, 'Began' | 'WentOn' | 'Sent'>;
/** The last message that each has read. */
export type ReadMarks = ReadonlyMap<UserId, ClientRoomMessageId>;
export type MessagePublished = Member<typeof ClientMessageUpdate, 'MessagePublished'>;

/** The chat between colleagues: in private, by the other user, and in group rooms. */
export interface MessagingState {
  /** Every chat that was opened, with what the user has written there. */
  readonly chats: ReadonlyMap<RoomIdSyntax.ChatId, ChatState>;
  readonly privateTyping: TypingMarks;
  readonly roomTyping: ReadonlyMap<RoomGroupId, TypingMarks>;
  readonly privateReads: ReadMarks;
  readonly roomReads: ReadonlyMap<RoomGroupId, ReadMarks>;
  readonly privateUnread: ReadonlyMap<UserId, RoomNotification>;
  readonly roomNotifications: ReadonlyMap<RoomGroupId, Notification>;
  /** How far the signed-in user has read. */
  readonly ownPrivateReads: ReadMarks;
  readonly ownRoomReads: ReadonlyMap<RoomGroupId, ClientRoomMessageId>;
  /** The rooms that the signed-in user belongs to. */
  readonly rooms: ReadonlyMap<RoomGroupId, RoomInfo>;
  readonly roomMembers: ReadonlyMap<RoomGroupId, ReadonlySet<UserId>>;
}
export const initialMessagingState: MessagingState = {
  chats: new Map(),
  privateTyping: new Map(),
  roomTyping: new Map(),
  privateReads: new Map(),
  roomReads: new Map(),
  privateUnread: new Map(),
  roomNotifications: new Map(),
  ownPrivateReads: new Map(),
  ownRoomReads: new Map(),
  rooms: new Map(),
  roomMembers: new Map(),
};
