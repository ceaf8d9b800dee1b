import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';

/** The unread messages of a chat. */
export interface RoomNotification {
  readonly __tpe: 'RoomNotification';
  readonly room: RoomId;
  /** The message to show: the newest message of `unread` in a private chat, the oldest in a group chat. */
  readonly message: ClientRoomMessage;
  /**
   * The unread messages that the app has received, oldest first. When the app connects, the server sends only the
   * newest unread message of each chat. Later messages are all pushed.
   */
  readonly unread: readonly ClientRoomMessage[];
  /** The total number of unread messages, including those that are not in `unread`. */
  readonly count: number;
}
interface RoomInvitation {
  readonly __tpe: 'RoomInvitation';
  readonly room: RoomGroupId;
  readonly invitedBy: UserId;
  /** The room's name. */
  readonly label: string;
}
/** A row of the chat tab in the right drawer. */
export type Notification = RoomNotification | RoomInvitation;
