import type { Member } from '../../core/Codec';
import type { RoomGroupId } from '../shared/Ids';
import type { RoomId } from './RoomId';

export const isPrivate = (room: RoomId): room is Member<typeof RoomId, 'UserPrivateRoom'> =>
  room.__tpe === 'UserPrivateRoom';

export const subscribedRoomId = (room: RoomId): RoomGroupId | undefined =>
  room.__tpe === 'SubscribedRoom' ? room.room : undefined;
