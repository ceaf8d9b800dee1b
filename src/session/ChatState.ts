import type { Pages } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import type { ClientRoomMessage, ClientRoomMessageId } from '../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../messages/messaging/RoomId';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';

/** What the user has written here, until it comes back from the service as a message. */
export interface PendingMessage {
  /** It is sent under this id, however often. */
  readonly id: ClientRoomMessageId;
  readonly content: ClientMessageContent;
  /** The service has it. */
  readonly taken?: true;
  /** Why the service does not take it. */
  readonly refusal?: RequestFailure;
}

/** A chat that has been opened since the user signed in. */
export interface ChatState {
  /** As the signed-in user names it. */
  readonly room: RoomId;
  /** The oldest first. */
  readonly messages: readonly ClientRoomMessage[];
  /** Of what is older than the first message. */
  readonly pages: Pages;
  /** While messages may be missing: all, or those after one. Another object means that more may be. */
  readonly missed?: { readonly after?: ClientRoomMessageId };
  readonly pending: readonly PendingMessage[];
  /** What is being written. */
  readonly draft: string;
}
