import type { Tail } from '../../core/Tail';
import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { Written } from '../../services/outbox/Written';

/** A chat that has been opened since the user signed in: its messages, and what they have written there. */
export interface ChatState extends Tail<ClientRoomMessage>, Written<ClientMessageContent> {
  /** As the signed-in user names it. */
  readonly room: RoomId;
}
