import { compareIds, type Id } from '../../core/Id';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { OutgoingMessage } from '../../services/outbox/UnsentMessages';
import type { ChatState } from '../../session/chat/ChatState';
import type { ReadMarks } from '../../session/chat/MessagingState';
import type { Message, MessageStatus } from '../../ui/components/message/Message';
import { addTimesAndDays } from '../../ui/components/message/messageTimes';
import { Labels } from '../../ui/labels/Labels';

/** The data from which the rows of a chat are made. */
export interface ShownChat extends Pick<ChatState, 'room' | 'items' | 'pending'> {
  readonly currentUserId: UserId;
  /** The last message that each user has read. */
  readonly readMarks: ReadMarks;
  readonly users: ReadonlyMap<UserId, UserInfo>;
}

const getPendingStatus = ({ isAccepted, refusal, content }: OutgoingMessage<ClientMessageContent>): MessageStatus => {
  if (refusal) return { __tpe: 'FailedStatus', actions: ['Remove', 'SendAgain'], confirmsRemoval: true };
  if (isAccepted) return { __tpe: 'SentToServerStatus' };
  return { __tpe: 'SendingStatus', ...(content.__tpe === 'ClientTextContent' && { actions: ['Remove'] }) };
};

/**
 * Creates a function that returns the status of a message. Call it for the newest message first and the oldest last,
 * because users who have read a message have also read all older ones.
 */
const makeStatusGetter = ({ room, currentUserId, readMarks, users }: ShownChat) => {
  const marks = [...readMarks].filter(([reader]) => reader !== currentUserId).sort(([, a], [, b]) => compareIds(b, a));
  const readers = new Set<UserId>();
  /** Caches the status of each author's messages until another reader is added. */
  const statusByAuthor = new Map<UserId, MessageStatus>();

  const getStatusForAuthor = (author: UserId): MessageStatus => {
    if (RoomIdSyntax.isPrivate(room) && readers.size > 0) return { __tpe: 'Seen' };
    // Authors do not count as readers of their own messages.
    if ([...readers].some((reader) => reader !== author)) {
      const names = [...users.values()].filter(({ id }) => readers.has(id) && id !== author);
      return { __tpe: 'SeenBy', names: names.map(UserInfoSyntax.fullName) };
    }
    return { __tpe: author === currentUserId ? 'SentToServerStatus' : 'ReceivedStatus' };
  };
  return (message: Id, author: UserId): MessageStatus => {
    for (let mark = marks[readers.size]; mark && compareIds(mark[1], message) >= 0; mark = marks[readers.size]) {
      readers.add(mark[0]);
      statusByAuthor.clear();
    }
    const status = statusByAuthor.get(author) ?? getStatusForAuthor(author);
    statusByAuthor.set(author, status);
    return status;
  };
};

const toMessageContent = (content: ClientMessageContent): Pick<Message, 'text' | 'files'> =>
  content.__tpe === 'ClientTextContent'
    ? { text: content.content }
    : { files: [{ fileId: content.fileId, name: content.fileName }] };

/** The rows of a chat: its messages, and below them the user's pending ones. */
export const messageRows = (chat: ShownChat): readonly Message[] => {
  const { items, pending, users, currentUserId } = chat;
  const statusOf = makeStatusGetter(chat);
  const row = (id: Id, author: UserId, status: MessageStatus, content: Pick<Message, 'text' | 'files'>) => {
    const sender = users.get(author);
    const senderName = sender ? UserInfoSyntax.fullName(sender) : Labels.chat.noSuchUser;
    return { id, status, senderName, mine: author === currentUserId, ...content };
  };
  const newestFirst = [...items]
    .reverse()
    .map(({ id, from, content }) => row(id, from, statusOf(id, from), toMessageContent(content)));
  const pendingRows = pending.map((message) => {
    // A pending file is shown as text, since the user can open it only after the service has published it.
    const { content } = message;
    const text = content.__tpe === 'ClientTextContent' ? content.content : content.fileName;
    return row(message.id, currentUserId, getPendingStatus(message), { text });
  });
  return addTimesAndDays([...newestFirst.reverse(), ...pendingRows]);
};
