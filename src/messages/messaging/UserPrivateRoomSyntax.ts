import type { Member } from '../../core/Codec';
import type { UserId } from '../shared/Ids';
import type { RoomId } from './RoomId';

export const otherParty = ({ from, to }: Member<typeof RoomId, 'UserPrivateRoom'>, me: UserId): UserId =>
  from === me ? to : from;
