import { family, type Type } from '../../core/Codec';
import { RoomGroupId, UserId } from '../shared/Ids';

/** Where colleagues chat: between two of them, or in a group room. */
export const RoomId = family('RoomId', {
  UserPrivateRoom: { from: UserId, to: UserId },
  SubscribedRoom: { room: RoomGroupId },
});
export type RoomId = Type<typeof RoomId>;
