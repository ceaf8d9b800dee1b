import { compareIds } from '../../core/Id';
import * as RecentList from '../../core/RecentList';
import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import { noUnsentMessages } from '../../services/outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { ChatState } from './ChatState';
import type { MessagePublished } from './MessagingState';

export const messageOrder: RecentList.RecentListOrder<ClientRoomMessage> = {
  compare: (a, b) => compareIds(a.id, b.id),
  pageSize: 20,
};

/** Opens a chat with only the newest loaded page. Marks later messages as missed, so that the app loads them. */
export const open = (chat: ChatState | undefined, room: RoomId): ChatState =>
  chat
    ? RecentList.markMissed(RecentList.keepNewest(chat, messageOrder.pageSize))
    : { room, ...RecentList.markOlderLoading(RecentList.emptyRecentList), ...noUnsentMessages };

export const addPushedMessage = (chat: ChatState, { msg, clientId }: MessagePublished): ChatState =>
  RecentList.addPushedItem(UnsentMessagesSyntax.removeMessages(chat, clientId), msg, messageOrder);

/** The part of a chat to save on the device: the draft and the unsent messages, or undefined if there are none. */
export const keepUnsentMessages = (chat: ChatState): ChatState | undefined => {
  const written = UnsentMessagesSyntax.selectUnsentMessages(chat);
  return written && { ...open(undefined, chat.room), ...written };
};
