import { array, boolean, text, tuple } from '../../core/Codec';
import { id } from '../../core/Id';
import { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import { type RoomGroupId, UserId } from '../../messages/shared/Ids';
import { defineOperation, type Operations } from './operation';

const groupRoomPath = (roomId: RoomGroupId) => `messaging/rooms/${roomId}`;

/** The URL path of a chat. In a private chat, `to` must be the other user, not the signed-in user. */
export const chatPath = (room: RoomId) =>
  room.__tpe === 'SubscribedRoom' ? groupRoomPath(room.room) : `messaging/private/${room.to}`;

/** Chats between colleagues. The sender's app generates the ids of new messages. */
export const MessagingRouting = {
  subscribe: defineOperation('PUT', (roomId: RoomGroupId) => `${groupRoomPath(roomId)}/subscribe`, { any2xx: true }),
  unsubscribe: defineOperation('PUT', (roomId: RoomGroupId) => `${groupRoomPath(roomId)}/unsubscribe`, {
    any2xx: true,
  }),
  members: defineOperation('GET', (roomId: RoomGroupId) => `${groupRoomPath(roomId)}/members`, {
    responseCodec: tuple(array(tuple(UserId, boolean)), id),
    any2xx: true,
  }),
  /** Returns the last message that each member has read. */
  reads: defineOperation('GET', (room: RoomId) => `${chatPath(room)}/reads`, {
    responseCodec: array(tuple(UserId, ClientRoomMessageId)),
    any2xx: true,
  }),
  /** Returns up to `count` messages, newest first. If `before` is set, returns only older messages. */
  history: defineOperation(
    'GET',
    (room: RoomId, before: ClientRoomMessageId | undefined, count: number) =>
      `${chatPath(room)}/history${before ? `/${before}` : ''}?count=${count}`,
    { responseCodec: array(ClientRoomMessage), any2xx: true },
  ),
  sendText: defineOperation(
    'POST',
    (room: RoomId, messageId: ClientRoomMessageId) => `${chatPath(room)}/${messageId}`,
    {
      body: text,
      any2xx: true,
      once: false,
      hasUserInput: true,
    },
  ),
  sendFile: defineOperation(
    'POST',
    (room: RoomId, messageId: ClientRoomMessageId) => `${chatPath(room)}/fileMessage/${messageId}`,
    { body: ClientFileContent, any2xx: true, once: false, hasUserInput: true },
  ),
  markRead: defineOperation(
    'PUT',
    (room: RoomId, messageId: ClientRoomMessageId) => `${chatPath(room)}/read/${messageId}`,
    {
      any2xx: true,
    },
  ),
  typing: defineOperation('PUT', (room: RoomId) => `${chatPath(room)}/typing/`, { any2xx: true, once: true }),
};
export type MessagingRouting = Operations<typeof MessagingRouting>;
