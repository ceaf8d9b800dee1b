import { boolean, int32, optional, record, type Type, text, tuple } from '../../core/Codec';
import { RoomGroupId } from '../shared/Ids';
import { ClientRoomMessage, ClientRoomMessageId } from './ClientRoomMessage';

/** The latest message of a chat, and the number of messages that the signed-in user has not read. */
export const Unread = tuple(ClientRoomMessage, int32);
export type Unread = Type<typeof Unread>;

/** A group room as the signed-in user sees it. */
export const RoomInfo = record('RoomInfo', {
  room: RoomGroupId,
  label: text,
  lastMessageRead: optional(ClientRoomMessageId),
  unread: optional(Unread),
  moderator: boolean,
  owner: boolean,
});
export type RoomInfo = Type<typeof RoomInfo>;
