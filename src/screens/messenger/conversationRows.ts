import { compareIds, timestampMillis } from '../../core/Id';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import * as MessengerMessageSourceSyntax from '../../messages/communication/MessengerMessageSourceSyntax';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { CommunicationMessageId, TaskId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { MessengerCommunicationState, PendingMessage } from '../../services/messenger/MessengerState';
import type { Draft } from '../../services/outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { Message, MessageStatus, UnsentMessageAction } from '../../ui/components/message/Message';
import { addTimesAndDays } from '../../ui/components/message/messageTimes';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { fileLabel } from './attachmentName';

/** A conversation without its draft. */
export type ShownConversation = Omit<MessengerCommunicationState, keyof Draft>;
/** The people who can take part in a conversation, used to name the authors of messages. */
export interface Participants {
  /** The customer. Undefined until the contact is loaded. */
  readonly contact?: Contact | undefined;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
}
type MessageId = CommunicationMessageId;

const markCoversMessage = (mark: MessageId | undefined, messageId: MessageId) =>
  mark !== undefined && compareIds(mark, messageId) >= 0;

const getMessageStatus = (
  message: MessengerMessage,
  conversation: ShownConversation,
  readMark: MessageId | undefined,
): MessageStatus => {
  const { messageId } = message;
  if (message.__tpe === 'IncomingMessengerMessage') {
    return { __tpe: markCoversMessage(readMark, messageId) ? 'Seen' : 'ReceivedStatus' };
  }
  switch (message.state.__tpe) {
    case 'Sending':
      return { __tpe: 'SendingStatus' };
    case 'FailedToSend':
      return { __tpe: 'FailedStatus' };
    case 'SentSuccessfully':
      if (markCoversMessage(conversation.otherPartyRead, messageId)) return { __tpe: 'SeenBy', names: [] };
      return { __tpe: markCoversMessage(conversation.otherPartyDeliver, messageId) ? 'Delivered' : 'OnItsWay' };
  }
};

type UntimedMessage = Omit<Message, 'time' | 'id'> & { readonly id: MessageId };

const makeMessageRow = (
  message: MessengerMessage,
  conversation: ShownConversation,
  { contact, users, currentUserId }: Participants,
  readMark = conversation.userRead,
): UntimedMessage => {
  const { messageId, messageText, attachments } = message;
  const files = [...attachments]
    .sort((a, b) => compareIds(a.fileId, b.fileId))
    .map(({ fileId, data }) => ({ fileId, ...(data && { name: fileLabel(data) }) }));
  const row = {
    id: messageId,
    status: getMessageStatus(message, conversation, readMark),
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
    ...(!markCoversMessage(readMark, messageId) && { isNew: true }),
  };
};

/** How many messages the preview contains at most: more do not fit on the screen of a phone. */
const maxPreviewMessages = 15;

/** The newest messages, for the preview of a task. They ignore presses, because the whole preview is a button. */
export const previewRows = (
  conversation: ShownConversation,
  parties: Participants,
  today: number,
): readonly Message[] =>
  conversation.display.groups
    .flatMap(([, messages]) => messages)
    .slice(-maxPreviewMessages)
    .map((message) => {
      const at = timestampMillis(message.messageId);
      const { formatDate, formatTime } = Labels.dateTimeFormat;
      return {
        ...makeMessageRow(message, conversation, parties),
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

/** The message up to which a task was read. A completed task counts as read up to its last message. */
const getReadMark = ({ tasks, userRead }: ShownConversation, taskId: TaskId) => {
  const [, outcome] = tasks.get(taskId)?.result ?? [];
  return outcome?.__tpe === 'ChatCompleted' && !markCoversMessage(userRead, outcome.lastMessage)
    ? outcome.lastMessage
    : userRead;
};

/** Whether the user can resend an undelivered message. It must be a text message that no later message repeats. */
const canResend = (message: MessengerMessage, later: readonly MessengerMessage[]) =>
  message.messageText !== undefined &&
  message.attachments.size === 0 &&
  !later.some(({ __tpe, messageText }) => __tpe === message.__tpe && messageText === message.messageText);

export interface RowOptions extends Participants {
  /** The task from which the conversation was opened. New messages belong to this task. */
  readonly taskId: TaskId;
  /** The pressed message, which shows its full date. */
  readonly selected?: MessageId | undefined;
}

/** All rows of a conversation, from the oldest message to the newest. */
export const conversationRows = (
  conversation: ShownConversation,
  { taskId: ownTaskId, selected, ...parties }: RowOptions,
): readonly ConversationRow[] => {
  const { display, pending, tasks, closed, userRead } = conversation;
  // Messages are grouped by task. If no message of this task is loaded yet, its pending messages need a new group.
  const hasGroupForPending = pending.length === 0 || display.groups.some(([taskId]) => taskId === ownTaskId);
  const groups = hasGroupForPending ? display.groups : [...display.groups, [ownTaskId, []] as const];

  const toMessage = ({ id, serverId = id as MessageId, content, refusal }: PendingMessage): MessengerMessage => ({
    __tpe: 'OutgoingMessengerMessage',
    messageId: serverId,
    taskId: ownTaskId,
    attachments: new Set(),
    messageText: UnsentMessagesSyntax.textOf({ content }),
    from: { __tpe: 'UserSource', userId: parties.currentUserId },
    state: refusal ? { __tpe: 'FailedToSend', error: 'UndefinedError' } : { __tpe: 'Sending' },
  });
  const makeTaskRows = (taskId: TaskId, messages: readonly MessengerMessage[], isDayAlreadyShown: boolean) => {
    const readMark = getReadMark(conversation, taskId);
    const pendingMessages = taskId === ownTaskId ? pending : [];
    // A pending message that has reached the server already has its final id, so it is sorted among the sent messages.
    const arrivedMessages = pendingMessages.filter(({ serverId }) => serverId).map(toMessage);
    const sentMessages = [...messages, ...arrivedMessages].sort((a, b) => compareIds(a.messageId, b.messageId));
    const waitingMessages = pendingMessages.filter(({ serverId }) => !serverId);
    const allMessages = [...sentMessages, ...waitingMessages.map(toMessage)];
    const rows = allMessages.map((message, index) => {
      const row = makeMessageRow(message, conversation, parties, readMark);
      const isWaiting = index >= sentMessages.length;
      const hasFailed = row.status.__tpe === 'FailedStatus';
      if (taskId !== ownTaskId || !(hasFailed || isWaiting)) return row;
      const canSend = hasFailed && !closed && (isWaiting || canResend(message, allMessages.slice(index + 1)));
      const actions: readonly UnsentMessageAction[] = [
        ...(isWaiting ? ['Remove' as const] : []),
        ...(canSend ? ['SendAgain' as const] : []),
      ];
      return { ...row, status: { ...row.status, actions, ...(closed && { confirmsRemoval: true }) } };
    });
    return addTimesAndDays(rows, isDayAlreadyShown).map((message): ConversationRow => {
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
      ...makeTaskRows(taskId, messages, index > 0 && task !== undefined),
      ...(index < groups.length - 1 ? [{ __tpe: 'Closed', taskId, ...closedAt } as const] : []),
    ];
  });
  const newest = groups.at(-1)?.[1].at(-1)?.messageId;
  if (newest && !closed) rows.push({ __tpe: 'MarkAllRead', allRead: markCoversMessage(userRead, newest) });
  return rows;
};
