import type { Pages } from '../../core/Pages';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { Written } from '../../services/outbox/Written';

/** A chat that has been opened since the user signed in, and what they have written there. */
export interface ChatState extends Written<ClientMessageContent> {
  /** As the signed-in user names it. */
  readonly room: RoomId;
  /** The oldest first. */
  readonly messages: readonly ClientRoomMessage[];
  /** Of what is older than the first message. */
  readonly pages: Pages;
  /** While messages may be missing: all, or those after one. Another object means that more may be. */
  readonly missed?: { readonly after?: ClientRoomMessageId };
}
