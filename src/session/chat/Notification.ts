import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';

/** Unread messages of a chat. */
export interface RoomNotification {
  readonly __tpe: 'RoomNotification';
  readonly room: RoomId;
  /** The newest unread one of a private chat, the first of a room. */
  readonly message: ClientRoomMessage;
  /** Those that are known, the oldest first. Of what came before the connection it is only the newest. */
  readonly unread: readonly ClientRoomMessage[];
  /** Of all. */
  readonly count: number;
}
interface RoomInvitation {
  readonly __tpe: 'RoomInvitation';
  readonly room: RoomGroupId;
  readonly invitedBy: UserId;
  /** The name of the room. */
  readonly label: string;
}
/** A row of the chat tab in the right drawer. */
export type Notification = RoomNotification | RoomInvitation;
