import { compareIds, timestampMillis } from '../../core/Id';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import * as MessengerMessageSourceSyntax from '../../messages/communication/MessengerMessageSourceSyntax';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { CommunicationMessageId, TaskId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { MessengerCommunicationState, PendingMessage } from '../../services/messenger/MessengerState';
import type { Draft } from '../../services/outbox/Written';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import type { Message, MessageStatus, Offer } from '../../ui/components/Message';
import { withTimes } from '../../ui/components/messageTimes';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { fileLabel } from './attachmentName';

/** A conversation without its draft. */
export type ShownConversation = Omit<MessengerCommunicationState, keyof Draft>;
/** The people who can take part in a conversation, used to name the authors of messages. */
export interface Parties {
  /** The customer. Undefined until the contact is loaded. */
  readonly contact?: Contact | undefined;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
}
type MessageId = CommunicationMessageId;

const reaches = (mark: MessageId | undefined, messageId: MessageId) =>
  mark !== undefined && compareIds(mark, messageId) >= 0;

const statusOf = (
  message: MessengerMessage,
  marks: ShownConversation,
  readMark: MessageId | undefined,
): MessageStatus => {
  const { messageId } = message;
  if (message.__tpe === 'IncomingMessengerMessage') {
    return { __tpe: reaches(readMark, messageId) ? 'Seen' : 'ReceivedStatus' };
  }
  switch (message.state.__tpe) {
    case 'Sending':
      return { __tpe: 'SendingStatus' };
    case 'FailedToSend':
      return { __tpe: 'FailedStatus' };
    case 'SentSuccessfully':
      if (reaches(marks.otherPartyRead, messageId)) return { __tpe: 'SeenBy', names: [] };
      return { __tpe: reaches(marks.otherPartyDeliver, messageId) ? 'Delivered' : 'OnItsWay' };
  }
};

type Untimed = Omit<Message, 'time' | 'id'> & { readonly id: MessageId };

const messageRow = (
  message: MessengerMessage,
  conversation: ShownConversation,
  { contact, users, currentUserId }: Parties,
  readMark = conversation.userRead,
): Untimed => {
  const { messageId, messageText, attachments } = message;
  const files = [...attachments]
    .sort((a, b) => compareIds(a.fileId, b.fileId))
    .map(({ fileId, data }) => ({ fileId, ...(data && { name: fileLabel(data) }) }));
  const row = {
    id: messageId,
    status: statusOf(message, conversation, readMark),
    ...(messageText !== undefined && { text: messageText }),
    ...(files.length > 0 && { files }),
  };
  if (message.__tpe === 'IncomingMessengerMessage') {
    return { ...row, mine: false, senderName: contact ? ContactSyntax.displayName(contact) : '' };
  }
  const author = MessengerMessageSourceSyntax.userIdOf(message.from);
  if (author === currentUserId) return { ...row, mine: true, senderName: '' };
  const user = author && users.get(author);
  return {
    ...row,
    mine: false,
    senderName: user ? UserInfoSyntax.fullName(user) : '',
    backgroundColor: Colors.blueUltraLight,
    ...(!reaches(readMark, messageId) && { isNew: true }),
  };
};

/** How many messages the preview contains at most: more do not fit on any screen. */
const previewed = 15;

/** The newest messages for the preview of a task. Nothing in these rows can be pressed. */
export const previewRows = (conversation: ShownConversation, parties: Parties, today: number): readonly Message[] =>
  conversation.display.groups
    .flatMap(([, messages]) => messages)
    .slice(-previewed)
    .map((message) => {
      const at = timestampMillis(message.messageId);
      const { formatDate, formatTime } = Labels.dateTimeFormat;
      return {
        ...messageRow(message, conversation, parties),
        time: at < today ? formatDate(at) : formatTime(at),
        touch: 'None',
      };
    });

export type ConversationRow =
  | { readonly __tpe: 'Message'; readonly message: Message }
  /** A separator between two tasks of the conversation. `at` is missing until the task is loaded. */
  | { readonly __tpe: 'Started' | 'Closed'; readonly taskId: TaskId; readonly at?: number }
  | { readonly __tpe: 'MarkAllRead'; readonly allRead: boolean };

export const keyOf = (row: ConversationRow): string => {
  if (row.__tpe === 'Message') return row.message.id;
  return row.__tpe === 'MarkAllRead' ? row.__tpe : `${row.__tpe} ${row.taskId}`;
};

/** The newest read message of a task. A completed task counts as read up to its last message. */
const readMarkOf = ({ tasks, userRead }: ShownConversation, taskId: TaskId) => {
  const [, outcome] = tasks.get(taskId)?.result ?? [];
  return outcome?.__tpe === 'ChatCompleted' && !reaches(userRead, outcome.lastMessage) ? outcome.lastMessage : userRead;
};

/** Whether an undelivered message can be resent: only texts can, and only until the same text has been sent again. */
const canSendAgain = (message: MessengerMessage, later: readonly MessengerMessage[]) =>
  message.messageText !== undefined &&
  message.attachments.size === 0 &&
  !later.some(({ __tpe, messageText }) => __tpe === message.__tpe && messageText === message.messageText);

export interface RowOptions extends Parties {
  /** The task from which the conversation was opened. New messages belong to this task. */
  readonly taskId: TaskId;
  /** The pressed message, which shows its full date. */
  readonly selected?: MessageId | undefined;
}

/** All rows of a conversation, from the oldest message to the newest. */
export const conversationRows = (
  conversation: ShownConversation,
  { taskId: own, selected, ...parties }: RowOptions,
): readonly ConversationRow[] => {
  const { display, pending, tasks, closed, userRead } = conversation;
  // Adds the task's group if no loaded page contains it yet, so that pending messages are shown at once.
  const isHeld = pending.length === 0 || display.groups.some(([taskId]) => taskId === own);
  const groups = isHeld ? display.groups : [...display.groups, [own, []] as const];

  const asMessage = ({ id, sentAs = id as MessageId, content, refusal }: PendingMessage): MessengerMessage => ({
    __tpe: 'OutgoingMessengerMessage',
    messageId: sentAs,
    taskId: own,
    attachments: new Set(),
    messageText: WrittenSyntax.textOf({ content }),
    from: { __tpe: 'UserSource', userId: parties.currentUserId },
    state: refusal ? { __tpe: 'FailedToSend', error: 'UndefinedError' } : { __tpe: 'Sending' },
  });
  const messagesIn = (taskId: TaskId, messages: readonly MessengerMessage[], dayKnown: boolean) => {
    const readMark = readMarkOf(conversation, taskId);
    const copies = taskId === own ? pending : [];
    // A pending message that has reached the server is placed where the server's message will appear.
    const there = copies.filter(({ sentAs }) => sentAs).map(asMessage);
    const said = [...messages, ...there].sort((a, b) => compareIds(a.messageId, b.messageId));
    const waiting = copies.filter(({ sentAs }) => !sentAs);
    const written = [...said, ...waiting.map(asMessage)];
    const rows = written.map((message, index) => {
      const row = messageRow(message, conversation, parties, readMark);
      const isWaiting = index >= said.length;
      const hasFailed = row.status.__tpe === 'FailedStatus';
      if (taskId !== own || !(hasFailed || isWaiting)) return row;
      const canSend = hasFailed && !closed && (isWaiting || canSendAgain(message, written.slice(index + 1)));
      const offers: readonly Offer[] = [
        ...(isWaiting ? ['Remove' as const] : []),
        ...(canSend ? ['SendAgain' as const] : []),
      ];
      return { ...row, status: { ...row.status, offers, ...(closed && { asksFirst: true }) } };
    });
    return withTimes(rows, dayKnown).map((message): ConversationRow => {
      const touchable = { ...message, touch: 'All' } as const;
      if (message.id !== selected) return { __tpe: 'Message', message: touchable };
      const { status } = message;
      return {
        __tpe: 'Message',
        message: {
          ...touchable,
          time: Labels.dateTimeFormat.formatDate(timestampMillis(message.id), true),
          status: status.__tpe === 'FailedStatus' ? status : { __tpe: 'ReceivedStatus' },
          backgroundColor: Colors.grayUltraLight,
        },
      };
    });
  };

  const rows = groups.flatMap(([taskId, messages], index): readonly ConversationRow[] => {
    const task = tasks.get(taskId);
    const started = timestampMillis(taskId);
    const closedAt = task && { at: task.result?.[0] ?? started };
    return [
      ...(index > 0 ? [{ __tpe: 'Started', taskId, ...(task && { at: started }) } as const] : []),
      ...messagesIn(taskId, messages, index > 0 && task !== undefined),
      ...(index < groups.length - 1 ? [{ __tpe: 'Closed', taskId, ...closedAt } as const] : []),
    ];
  });
  const newest = groups.at(-1)?.[1].at(-1)?.messageId;
  if (newest && !closed) rows.push({ __tpe: 'MarkAllRead', allRead: reaches(userRead, newest) });
  return rows;
};
