import type { Id } from '../../core/Id';
import type { RoomGroupId } from '../shared/Ids';
import type { RoomInfo } from './RoomInfo';

/** A row in the list of group rooms. */
export interface GroupRoomHeader {
  readonly room: RoomGroupId;
  readonly label: string;
  /** An id whose timestamp is the time of the latest activity in the room. */
  readonly activityId: Id;
  readonly moderatorOrOwner: boolean;
}

export const toGroupRoomHeader = (info: RoomInfo): GroupRoomHeader => ({
  room: info.room,
  label: info.label,
  activityId: info.unread?.[0].id ?? info.lastMessageRead ?? info.room,
  moderatorOrOwner: info.moderator || info.owner,
});
