import { compareIds } from '../../src/core/Id';
import type { ClientRoomMessageId } from '../../src/messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../src/messages/messaging/RoomId';
import type { RoomInfo, Unread } from '../../src/messages/messaging/RoomInfo';
import type { ClientMessageContent } from '../../src/messages/shared/ClientMessageContent';
import type { UserId } from '../../src/messages/shared/Ids';
import { type Chat, type Company, chatKey, type Room } from '../company/company';
import { newId } from '../company/newId';
import { type Audience, clientsOf } from '../push';

const emptyChat: Chat = { messages: [], reads: new Map() };
export const chatIn = ({ chats }: Company, room: RoomId) => chats.get(chatKey(room)) ?? emptyChat;

const membersOf = ({ rooms }: Company, room: RoomId): readonly UserId[] =>
  room.__tpe === 'SubscribedRoom' ? [...(rooms.get(room.room)?.members.keys() ?? [])] : [room.from, room.to];
export const clientsInRoom = (company: Company, room: RoomId): Audience => clientsOf(...membersOf(company, room));

/** Returns a user's newest unread message with the number of unread messages, or undefined if there is none. */
export const unreadOf = ({ messages, reads }: Chat, userId: UserId): Unread | undefined => {
  const read = reads.get(userId);
  const news = messages.filter(({ id, from }) => from !== userId && (!read || compareIds(id, read) > 0));
  const newest = news.at(-1);
  return newest && [newest, news.length];
};

/** Describes a group room as one user sees it. */
export const roomInfo = (company: Company, { id: room, label, owner, members }: Room, userId: UserId): RoomInfo => {
  const chat = chatIn(company, { __tpe: 'SubscribedRoom', room });
  const [read, unread] = [chat.reads.get(userId), unreadOf(chat, userId)];
  return {
    room,
    label,
    ...(read && { lastMessageRead: read }),
    ...(unread && { unread }),
    moderator: members.get(userId) ?? false,
    owner: owner === userId,
  };
};

/** Adds a message to a chat and pushes it to the members. */
export const publish = (
  company: Company,
  room: RoomId,
  from: UserId,
  clientId: ClientRoomMessageId,
  content: ClientMessageContent,
) => {
  const { messages, reads } = chatIn(company, room);
  if (messages.some((message) => message.clientId === clientId)) return; // resent, because the response was lost
  const msg = { id: newId<'ClientRoomMessage'>(), roomId: room, from, content };
  company.chats.set(chatKey(room), { messages: [...messages, { ...msg, clientId }], reads });
  company.channel.push(clientsInRoom(company, room), 'ClientMessageUpdate', {
    __tpe: 'MessagePublished',
    msg,
    clientId,
  });
};

export const markRead = (company: Company, room: RoomId, by: UserId, lastMessageId: ClientRoomMessageId) => {
  const { messages, reads } = chatIn(company, room);
  const before = reads.get(by);
  if (before && compareIds(before, lastMessageId) >= 0) return;
  company.chats.set(chatKey(room), { messages, reads: new Map([...reads, [by, lastMessageId]]) });
  company.channel.push(
    clientsInRoom(company, room),
    'ClientMessageUpdate',
    room.__tpe === 'SubscribedRoom'
      ? { __tpe: 'RoomMessageRead', room: room.room, by, lastMessageId }
      : { __tpe: 'PrivateMessageRead', from: room.to, by, lastMessageId },
  );
};
