import { type Type, taggedUnion } from '../../core/Codec';
import { RoomGroupId, UserId } from '../shared/Ids';

/** A chat between colleagues: either a private one between two users, or a group room. */
export const RoomId = taggedUnion('RoomId', {
  UserPrivateRoom: { from: UserId, to: UserId },
  SubscribedRoom: { room: RoomGroupId },
});
export type RoomId = Type<typeof RoomId>;
