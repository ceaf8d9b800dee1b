import type { Member } from '../../core/Codec';
import type { RoomGroupId, UserId } from '../shared/Ids';
import type { RoomId } from './RoomId';
import * as UserPrivateRoomSyntax from './UserPrivateRoomSyntax';

export const isPrivate = (room: RoomId): room is Member<typeof RoomId, 'UserPrivateRoom'> =>
  room.__tpe === 'UserPrivateRoom';

/** Identifies a chat from the signed-in user's point of view: by the other user or, for a group, by the room. */
export type ChatId = UserId | RoomGroupId;
export const toChatId = (room: RoomId, me: UserId): ChatId =>
  isPrivate(room) ? UserPrivateRoomSyntax.otherParty(room, me) : room.room;
