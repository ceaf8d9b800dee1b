import type { Member } from '../../core/Codec';
import type { ClientMessageUpdate } from '../../messages/messaging/ClientMessageUpdate';
import type { ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';
import type { ChatState } from './ChatState';
import type { Notification, RoomNotification } from './Notification';

/**
 * Marks for users who are typing. `Began` is set when a user starts typing, and `WentOn` when they continue. `Sent`
 * means that the user has sent the message, and is no longer shown as typing. Every ten seconds, `WentOn` is set back
 * to `Began`, and the other two marks are removed.
 */
export type TypingMarks = ReadonlyMap<UserId, 'Began' | 'WentOn' | 'Sent'>;
/** The last message that each user has read. */
export type ReadMarks = ReadonlyMap<UserId, ClientRoomMessageId>;
export type MessagePublished = Member<typeof ClientMessageUpdate, 'MessagePublished'>;

/** Chats between colleagues. Private chats are keyed by the other user, group chats by their room. */
export interface MessagingState {
  /** The chats that were opened since sign-in, and chats with drafts or unsent messages from an earlier session. */
  readonly chats: ReadonlyMap<RoomIdSyntax.ChatId, ChatState>;
  readonly privateTyping: TypingMarks;
  readonly roomTyping: ReadonlyMap<RoomGroupId, TypingMarks>;
  readonly privateReads: ReadMarks;
  readonly roomReads: ReadonlyMap<RoomGroupId, ReadMarks>;
  readonly privateUnread: ReadonlyMap<UserId, RoomNotification>;
  readonly roomNotifications: ReadonlyMap<RoomGroupId, Notification>;
  /** The last message that the signed-in user has read in each chat. */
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
