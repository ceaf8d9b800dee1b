import { array, boolean, enumeration, optional, type Type, text, tuple } from '../../src/core/Codec';
import { compareIds, type Id, id } from '../../src/core/Id';
import { ClientRoomMessage, ClientRoomMessageId } from '../../src/messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../src/messages/messaging/RoomId';
import { ClientFileContent } from '../../src/messages/shared/ClientMessageContent';
import { FileId, RoomGroupId, UserId } from '../../src/messages/shared/Ids';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import { chatIn, inRoom, markRead, publish } from '../changes/chatMessages';
import type { Company, Room } from '../company/company';
import { newId } from '../company/newId';
import { fileHeaders } from '../fileHeaders';
import { count } from '../paging';
import { users } from '../push';
import { done, download, json, known, refuse, written } from '../reply';
import { bytes, path, route } from '../route';

/** The kind of a chat in a path, followed by the id of the group room or of the other user. */
const Kind = enumeration('Kind', 'rooms', 'private');

interface Asked {
  readonly company: Company;
  readonly person: UserInfo;
  readonly at: readonly [Type<typeof Kind>, Id, ...unknown[]];
}
const roomOf = ({ company, person, at: [kind, name] }: Asked): RoomId => {
  if (kind === 'private') {
    return { __tpe: 'UserPrivateRoom', from: person.id, to: known(company.people, name as UserId, 'user').id };
  }
  const room = known(company.rooms, name as RoomGroupId, 'room');
  return room.members.has(person.id)
    ? { __tpe: 'SubscribedRoom', room: room.id }
    : refuse(403, 'Only its members may do this');
};

const isMemberOrGuest = ({ members, invited }: Room, userId: UserId) => members.has(userId) || invited.has(userId);

/** Adds a user to a room or removes them, and pushes the change to the user and the members. */
const subscribe = (company: Company, room: Room, userId: UserId, subscribed: boolean) => {
  const others = [...room.members].filter(([member]) => member !== userId);
  const invited = new Map([...room.invited].filter(([guest]) => guest !== userId));
  const moderator = room.members.get(userId) ?? false;
  const members = new Map(subscribed ? [...others, [userId, moderator] as const] : others);
  company.rooms.set(room.id, { ...room, members, invited });

  const { id: roomId, label, owner } = room;
  const { push } = company.channel;
  if (subscribed) {
    push(users(userId), 'ClientMessageUpdate', { __tpe: 'RoomUpdated', room: roomId, label, owner, archived: false });
  }
  const change = { room: roomId, userId, subscribed, moderator };
  push(users(userId, ...members.keys()), 'ClientMessageUpdate', { __tpe: 'UserSubscriptionChanged', ...change });
  return done;
};

export const messaging = [
  route({
    method: 'PUT',
    path: path`/messaging/rooms/${RoomGroupId}/subscribe`,
    answer: ({ company, person, at: [roomId] }) => {
      const room = known(company.rooms, roomId, 'room');
      return isMemberOrGuest(room, person.id)
        ? subscribe(company, room, person.id, true)
        : refuse(403, 'Nobody has invited you');
    },
  }),
  route({
    method: 'PUT',
    path: path`/messaging/rooms/${RoomGroupId}/unsubscribe`,
    answer: ({ company, person, at: [roomId] }) => {
      const room = known(company.rooms, roomId, 'room');
      return isMemberOrGuest(room, person.id)
        ? subscribe(company, room, person.id, false)
        : refuse(403, 'You are not in this room');
    },
  }),
  route({
    method: 'GET',
    path: path`/messaging/rooms/${RoomGroupId}/members`,
    answer: ({ company, person, at: [roomId] }) => {
      const room = known(company.rooms, roomId, 'room');
      return isMemberOrGuest(room, person.id)
        ? json(tuple(array(tuple(UserId, boolean)), UserId), [[...room.members], room.owner])
        : refuse(403, 'The room is for others');
    },
  }),

  route({
    method: 'GET',
    path: path`/messaging/${Kind}/${id}/reads`,
    answer: (call) => json(array(tuple(UserId, ClientRoomMessageId)), [...chatIn(call.company, roomOf(call)).reads]),
  }),
  route({
    method: 'GET',
    path: path`/messaging/${Kind}/${id}/history/${optional(ClientRoomMessageId)}`,
    answer: (call) => {
      const length = count.read(call.query.get('count'));
      if (typeof length !== 'number') return refuse(400, 'count must be a number above 0');
      const before = call.at[2];
      const { messages } = chatIn(call.company, roomOf(call));
      const older = before ? messages.filter((message) => compareIds(message.id, before) < 0) : messages;
      return json(array(ClientRoomMessage), older.slice(-length).reverse());
    },
  }),
  route({
    method: 'POST',
    path: path`/messaging/${Kind}/${id}/${ClientRoomMessageId}`,
    body: text,
    answer: (call) => {
      const content = { __tpe: 'ClientTextContent', content: written(call.body), isPrivate: false } as const;
      publish(call.company, roomOf(call), call.person.id, call.at[2], content);
      return done;
    },
  }),
  route({
    method: 'POST',
    path: path`/messaging/${Kind}/${id}/file`,
    access: 'file',
    body: bytes,
    answer: (call) => {
      const { company, headers, body } = call;
      roomOf(call);
      const fileId: FileId = newId();
      company.files.set(fileId, { space: 'Chat', ...fileHeaders(headers), bytes: body });
      return json(FileId, fileId);
    },
  }),
  route({
    method: 'POST',
    path: path`/messaging/${Kind}/${id}/fileMessage/${ClientRoomMessageId}`,
    body: ClientFileContent,
    answer: (call) => {
      known(call.company.files, call.body.fileId, 'file');
      publish(call.company, roomOf(call), call.person.id, call.at[2], { __tpe: 'ClientFileContent', ...call.body });
      return done;
    },
  }),
  route({
    method: 'GET',
    path: path`/messaging/${Kind}/${id}/file/${ClientRoomMessageId}/stream`,
    access: 'file',
    answer: (call) => {
      const message = chatIn(call.company, roomOf(call)).messages.find((one) => one.id === call.at[2]);
      return message?.content.__tpe === 'ClientFileContent'
        ? download(known(call.company.files, message.content.fileId, 'file'))
        : refuse(404, 'No such file in this chat');
    },
  }),
  route({
    method: 'PUT',
    path: path`/messaging/${Kind}/${id}/read/${ClientRoomMessageId}`,
    answer: (call) => {
      const room = roomOf(call);
      if (!chatIn(call.company, room).messages.some((message) => message.id === call.at[2])) {
        return refuse(404, 'No such message in this chat');
      }
      markRead(call.company, room, call.person.id, call.at[2]);
      return done;
    },
  }),
  route({
    method: 'PUT',
    path: path`/messaging/${Kind}/${id}/typing/`,
    answer: (call) => {
      const { company, person } = call;
      const roomId = roomOf(call);
      const isThere = inRoom(company, roomId);
      company.channel.push(
        (connection) => isThere(connection) && connection.userId !== person.id,
        'ClientMessageUpdate',
        { __tpe: 'UserTyping', roomId, userId: person.id },
      );
      return done;
    },
  }),
];
