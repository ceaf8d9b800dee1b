import { array, boolean, enumeration, optional, type Type, text, tuple } from '../../src/core/Codec';
import { compareIds, type Id, id } from '../../src/core/Id';
import { ClientRoomMessage, ClientRoomMessageId } from '../../src/messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../src/messages/messaging/RoomId';
import { ClientFileContent } from '../../src/messages/shared/ClientMessageContent';
import { FileId, RoomGroupId, UserId } from '../../src/messages/shared/Ids';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import { chatIn, clientsInRoom, markRead, publish } from '../changes/chatMessages';
import type { Company, Room } from '../company/company';
import { newId } from '../company/newId';
import { itemCount } from '../paging';
import { clientsOf } from '../push';
import { readFileHeaders } from '../readFileHeaders';
import { download, getOrRefuse, json, noContent, refuse, requireText } from '../reply';
import { bytes, path, route } from '../route';

/** The kind of a chat in a path, followed by the id of the group room or of the other user. */
const ChatKind = enumeration('Kind', 'rooms', 'private');

interface ChatRequest {
  readonly company: Company;
  readonly person: UserInfo;
  readonly pathValues: readonly [Type<typeof ChatKind>, Id, ...unknown[]];
}
const roomOf = ({ company, person, pathValues: [kind, roomOrUserId] }: ChatRequest): RoomId => {
  if (kind === 'private') {
    return {
      __tpe: 'UserPrivateRoom',
      from: person.id,
      to: getOrRefuse(company.people, roomOrUserId as UserId, 'user').id,
    };
  }
  const room = getOrRefuse(company.rooms, roomOrUserId as RoomGroupId, 'room');
  return room.members.has(person.id)
    ? { __tpe: 'SubscribedRoom', room: room.id }
    : refuse(403, 'Only members of the room may do this');
};

const isMemberOrGuest = ({ members, invited }: Room, userId: UserId) => members.has(userId) || invited.has(userId);

/** Adds a user to a room or removes them, and pushes the change to the user and the members. */
const changeMembership = (company: Company, room: Room, userId: UserId, subscribed: boolean) => {
  const others = [...room.members].filter(([member]) => member !== userId);
  const invited = new Map([...room.invited].filter(([guest]) => guest !== userId));
  const moderator = room.members.get(userId) ?? false;
  const members = new Map(subscribed ? [...others, [userId, moderator] as const] : others);
  company.rooms.set(room.id, { ...room, members, invited });

  const { id: roomId, label, owner } = room;
  const { push } = company.channel;
  if (subscribed) {
    push(clientsOf(userId), 'ClientMessageUpdate', {
      __tpe: 'RoomUpdated',
      room: roomId,
      label,
      owner,
      archived: false,
    });
  }
  const change = { room: roomId, userId, subscribed, moderator };
  push(clientsOf(userId, ...members.keys()), 'ClientMessageUpdate', { __tpe: 'UserSubscriptionChanged', ...change });
  return noContent;
};

export const messaging = [
  route({
    method: 'PUT',
    path: path`/messaging/rooms/${RoomGroupId}/subscribe`,
    respond: ({ company, person, pathValues: [roomId] }) => {
      const room = getOrRefuse(company.rooms, roomId, 'room');
      return isMemberOrGuest(room, person.id)
        ? changeMembership(company, room, person.id, true)
        : refuse(403, 'You are not invited to the room');
    },
  }),
  route({
    method: 'PUT',
    path: path`/messaging/rooms/${RoomGroupId}/unsubscribe`,
    respond: ({ company, person, pathValues: [roomId] }) => {
      const room = getOrRefuse(company.rooms, roomId, 'room');
      return isMemberOrGuest(room, person.id)
        ? changeMembership(company, room, person.id, false)
        : refuse(403, 'You are not a member of the room');
    },
  }),
  route({
    method: 'GET',
    path: path`/messaging/rooms/${RoomGroupId}/members`,
    respond: ({ company, person, pathValues: [roomId] }) => {
      const room = getOrRefuse(company.rooms, roomId, 'room');
      return isMemberOrGuest(room, person.id)
        ? json(tuple(array(tuple(UserId, boolean)), UserId), [[...room.members], room.owner])
        : refuse(403, 'You are not a member of the room');
    },
  }),

  route({
    method: 'GET',
    path: path`/messaging/${ChatKind}/${id}/reads`,
    respond: (request) =>
      json(array(tuple(UserId, ClientRoomMessageId)), [...chatIn(request.company, roomOf(request)).reads]),
  }),
  route({
    method: 'GET',
    path: path`/messaging/${ChatKind}/${id}/history/${optional(ClientRoomMessageId)}`,
    respond: (request) => {
      const length = itemCount.read(request.query.get('count'));
      if (typeof length !== 'number') return refuse(400, 'The count must be at least 1');
      const before = request.pathValues[2];
      const { messages } = chatIn(request.company, roomOf(request));
      const older = before ? messages.filter((message) => compareIds(message.id, before) < 0) : messages;
      return json(array(ClientRoomMessage), older.slice(-length).reverse());
    },
  }),
  route({
    method: 'POST',
    path: path`/messaging/${ChatKind}/${id}/${ClientRoomMessageId}`,
    body: text,
    respond: (request) => {
      const content = { __tpe: 'ClientTextContent', content: requireText(request.body), isPrivate: false } as const;
      publish(request.company, roomOf(request), request.person.id, request.pathValues[2], content);
      return noContent;
    },
  }),
  route({
    method: 'POST',
    path: path`/messaging/${ChatKind}/${id}/file`,
    access: 'file',
    body: bytes,
    respond: (request) => {
      const { company, headers, body } = request;
      roomOf(request);
      const fileId: FileId = newId();
      company.files.set(fileId, { space: 'Chat', ...readFileHeaders(headers), bytes: body });
      return json(FileId, fileId);
    },
  }),
  route({
    method: 'POST',
    path: path`/messaging/${ChatKind}/${id}/fileMessage/${ClientRoomMessageId}`,
    body: ClientFileContent,
    respond: (request) => {
      getOrRefuse(request.company.files, request.body.fileId, 'file');
      publish(request.company, roomOf(request), request.person.id, request.pathValues[2], {
        __tpe: 'ClientFileContent',
        ...request.body,
      });
      return noContent;
    },
  }),
  route({
    method: 'GET',
    path: path`/messaging/${ChatKind}/${id}/file/${ClientRoomMessageId}/stream`,
    access: 'file',
    respond: (request) => {
      const message = chatIn(request.company, roomOf(request)).messages.find((one) => one.id === request.pathValues[2]);
      return message?.content.__tpe === 'ClientFileContent'
        ? download(getOrRefuse(request.company.files, message.content.fileId, 'file'))
        : refuse(404, 'No such file in this chat');
    },
  }),
  route({
    method: 'PUT',
    path: path`/messaging/${ChatKind}/${id}/read/${ClientRoomMessageId}`,
    respond: (request) => {
      const room = roomOf(request);
      if (!chatIn(request.company, room).messages.some((message) => message.id === request.pathValues[2])) {
        return refuse(404, 'No such message in this chat');
      }
      markRead(request.company, room, request.person.id, request.pathValues[2]);
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/messaging/${ChatKind}/${id}/typing/`,
    respond: (request) => {
      const { company, person } = request;
      const roomId = roomOf(request);
      const isThere = clientsInRoom(company, roomId);
      company.channel.push(
        (connection) => isThere(connection) && connection.userId !== person.id,
        'ClientMessageUpdate',
        { __tpe: 'UserTyping', roomId, userId: person.id },
      );
      return noContent;
    },
  }),
];
