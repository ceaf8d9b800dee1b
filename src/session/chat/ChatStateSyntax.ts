import { compareIds } from '../../core/Id';
import * as Tail from '../../core/Tail';
import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import { nothingWritten } from '../../services/outbox/Written';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import type { ChatState } from './ChatState';
import type { MessagePublished } from './MessagingState';

export const messageOrder: Tail.TailOrder<ClientRoomMessage> = {
  compare: (a, b) => compareIds(a.id, b.id),
  pageSize: 20,
};

/** Opens a chat. Shows the newest page already loaded, and marks newer messages as missed so that they are fetched. */
export const open = (chat: ChatState | undefined, room: RoomId): ChatState =>
  chat
    ? Tail.markMissed(Tail.shorten(chat, messageOrder.pageSize))
    : { room, ...Tail.askOlder(Tail.emptyTail), ...nothingWritten };

export const addPushed = (chat: ChatState, { msg, clientId }: MessagePublished): ChatState =>
  Tail.push(WrittenSyntax.removeSeen(chat, clientId), msg, messageOrder);

/** The part of a chat to save on the device: the draft and the unsent messages, or undefined if there are none. */
export const whatToKeep = (chat: ChatState): ChatState | undefined => {
  const written = WrittenSyntax.whatToKeep(chat);
  return written && { ...open(undefined, chat.room), ...written };
};
