import { array, boolean, text, tuple } from '../../core/Codec';
import { id } from '../../core/Id';
import { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import { type RoomGroupId, UserId } from '../../messages/shared/Ids';
import { type Operations, operation } from './operation';

const groupRoom = (roomId: RoomGroupId) => `messaging/rooms/${roomId}`;

/** URL path of a chat. A private chat is addressed by the id of the partner, who must be its `to`. */
export const chatPath = (room: RoomId) =>
  room.__tpe === 'SubscribedRoom' ? groupRoom(room.room) : `messaging/private/${room.to}`;

/** Chats between colleagues. The sender's app generates the ids of new messages. */
export const MessagingRouting = {
  subscribe: operation('PUT', (roomId: RoomGroupId) => `${groupRoom(roomId)}/subscribe`, { any2xx: true }),
  unsubscribe: operation('PUT', (roomId: RoomGroupId) => `${groupRoom(roomId)}/unsubscribe`, { any2xx: true }),
  members: operation('GET', (roomId: RoomGroupId) => `${groupRoom(roomId)}/members`, {
    answer: tuple(array(tuple(UserId, boolean)), id),
    any2xx: true,
  }),
  /** Returns the last message that each member has read. */
  reads: operation('GET', (room: RoomId) => `${chatPath(room)}/reads`, {
    answer: array(tuple(UserId, ClientRoomMessageId)),
    any2xx: true,
  }),
  /** Returns messages from new to old, starting with the newest or before a given message. */
  history: operation(
    'GET',
    (room: RoomId, before: ClientRoomMessageId | undefined, count: number) =>
      `${chatPath(room)}/history${before ? `/${before}` : ''}?count=${count}`,
    { answer: array(ClientRoomMessage), any2xx: true },
  ),
  sendText: operation('POST', (room: RoomId, messageId: ClientRoomMessageId) => `${chatPath(room)}/${messageId}`, {
    body: text,
    any2xx: true,
    once: false,
    written: true,
  }),
  sendFile: operation(
    'POST',
    (room: RoomId, messageId: ClientRoomMessageId) => `${chatPath(room)}/fileMessage/${messageId}`,
    { body: ClientFileContent, any2xx: true, once: false, written: true },
  ),
  markRead: operation('PUT', (room: RoomId, messageId: ClientRoomMessageId) => `${chatPath(room)}/read/${messageId}`, {
    any2xx: true,
  }),
  typing: operation('PUT', (room: RoomId) => `${chatPath(room)}/typing/`, { any2xx: true, once: true }),
};
export type MessagingRouting = Operations<typeof MessagingRouting>;
