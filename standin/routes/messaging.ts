import { array, boolean, set, text, tuple } from '../../src/core/Codec';
import { ClientRoomMessage, ClientRoomMessageId } from '../../src/messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../src/messages/messaging/RoomId';
import { ClientFileContent } from '../../src/messages/shared/ClientMessageContent';
import { FileId, RoomGroupId, UserId } from '../../src/messages/shared/Ids';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import { chatIn, inRoom, markRead, publish } from '../changes/chatMessages';
import type { Company } from '../company/company';
import { newId } from '../company/newId';
import { fileHeaders } from '../fileHeaders';
import { users } from '../push';
import { done, download, json, known, refuse } from '../reply';
import { bytes, type Path, path, route } from '../route';

type FindRoom = (company: Company, person: UserInfo, id: never) => RoomId;

const groupRoom = (company: Company, person: UserInfo, room: RoomGroupId): RoomId => {
  const { members } = known(company.rooms, room, 'room');
  return members.has(person.id) ? { __tpe: 'SubscribedRoom', room } : refuse(403, 'Only its members may do this');
};
const privateRoom = (company: Company, person: UserInfo, userId: UserId): RoomId => {
  known(company.people, userId, 'user');
  return { __tpe: 'UserPrivateRoom', from: person.id, to: userId };
};
