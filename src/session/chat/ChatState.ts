import type { RecentList } from '../../core/RecentList';
import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { UnsentMessages } from '../../services/outbox/UnsentMessages';

/** A chat between colleagues: its latest messages, and the user's draft and unsent messages. */
export interface ChatState extends RecentList<ClientRoomMessage>, UnsentMessages<ClientMessageContent> {
  /** In a private room, `from` is the signed-in user. */
  readonly room: RoomId;
}
