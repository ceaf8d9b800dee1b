import type { Member } from '../../src/core/Codec';
import { compareIds } from '../../src/core/Id';
import type { ClientMessengerRoomReads } from '../../src/messages/communication/ClientMessengerRoomReads';
import type { MessengerMessage, MessengerMessageState } from '../../src/messages/communication/MessengerMessage';
import type { SendMessageData } from '../../src/messages/communication/SendMessageData';
import type { CommunicationMessageId, FacebookPsid, UserId } from '../../src/messages/shared/Ids';
import type { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { CommunicationNotification } from '../../src/messages/task/CommunicationNotification';
import type { Company, Conversation } from '../company/company';
import { ccId } from '../company/configuration';
import { replies } from '../company/messengerTexts';
import { newId } from '../company/newId';
import { later } from '../later';
import { notify, toRequestOwner } from './notify';
import { clientsWithTaskOpen } from './putTask';

const change = ({ conversations }: Company, chatRoom: FacebookPsid, by: (before: Conversation) => Conversation) =>
  conversations.set(chatRoom, by(conversations.get(chatRoom)!));

/** Returns the latest task of a conversation, to which new messages belong. */
export const findLatestTask = ({ tasks }: Company, chatRoom: FacebookPsid): ClientUserTask | undefined =>
  [...tasks.values()]
    .filter(({ tpe }) => tpe.__tpe === 'ChatTask' && tpe.tpe.__tpe === 'MessengerChat' && tpe.tpe.chatRoom === chatRoom)
    .at(-1);

const pushToTask = (
  company: Company,
  { id: taskId }: ClientUserTask,
  by: TaskRequestOwner,
  update: CommunicationNotification,
) =>
  company.channel.push(clientsWithTaskOpen(taskId), 'ClientTaskNotification', {
    __tpe: 'TaskCommunicationUpdated',
    taskId,
    by,
    update,
  });

const append = (
  company: Company,
  chatRoom: FacebookPsid,
  task: ClientUserTask,
  by: TaskRequestOwner,
  message: MessengerMessage,
  localId?: CommunicationMessageId,
) => {
  change(company, chatRoom, (before) => ({ ...before, messages: [...before.messages, message] }));
  const update = {
    __tpe: 'MessageAppended',
    messageId: message.messageId,
    outgoing: message.__tpe === 'OutgoingMessengerMessage',
    botHandled: false,
    ...(localId && { localId }),
  } as const;
  pushToTask(company, task, by, update);
  notify(company, task, by, { __tpe: 'TaskConversationUpdated', by, update });
};

export const readsOf = ({ reads, readBy }: Conversation, userId: UserId): ClientMessengerRoomReads => {
  const userRead = readBy.get(userId) ?? reads.userRead;
  return { ...reads, ...(userRead && { userRead }) };
};
const markReadBy = (userId: UserId, messageId: CommunicationMessageId) => (before: Conversation) => ({
  ...before,
  readBy: new Map([...before.readBy, [userId, messageId]]),
});

export const markMessengerRead = (
  company: Company,
  chatRoom: FacebookPsid,
  task: ClientUserTask,
  userId: UserId,
  messageId: CommunicationMessageId,
) => {
  const { userRead } = readsOf(company.conversations.get(chatRoom)!, userId);
  if (userRead && compareIds(userRead, messageId) >= 0) return;
  change(company, chatRoom, markReadBy(userId, messageId));
  pushToTask(company, task, toRequestOwner(userId), { __tpe: 'MessageRead', messageId });
};

const customerOf = ({ conversations }: Company, chatRoom: FacebookPsid): TaskRequestOwner => ({
  __tpe: 'ContactRequestOwner',
  abId: ccId,
  contactId: conversations.get(chatRoom)!.contactId,
});

/** Adds a message from the customer, unless the task of the conversation is closed. */
export const writeAsCustomer = (company: Company, chatRoom: FacebookPsid, messageText: string) => {
  const task = findLatestTask(company, chatRoom);
  if (!task || task.result) return;
  append(company, chatRoom, task, customerOf(company, chatRoom), {
    __tpe: 'IncomingMessengerMessage',
    messageId: newId(),
    taskId: task.id,
    sent: Date.now(),
    messageText,
    attachments: new Set(),
  });
};

/** Sends a message to the customer, and simulates its delivery, the customer reading it, and sometimes a reply. */
export const sendToCustomer = (
  company: Company,
  chatRoom: FacebookPsid,
  task: ClientUserTask,
  userId: UserId,
  { messageText, attachments, localId }: SendMessageData,
): CommunicationMessageId => {
  const messageId: CommunicationMessageId = newId();
  const message: Member<typeof MessengerMessage, 'OutgoingMessengerMessage'> = {
    __tpe: 'OutgoingMessengerMessage',
    messageId,
    taskId: task.id,
    ...(messageText !== undefined && { messageText: messageText.trim() }),
    attachments,
    from: { __tpe: 'UserSource', userId },
    state: { __tpe: 'Sending' },
  };
  const { messages } = company.conversations.get(chatRoom)!;
  const customer = customerOf(company, chatRoom);
  append(company, chatRoom, task, toRequestOwner(userId), message, localId);
  change(company, chatRoom, markReadBy(userId, messageId));

  const setState = (state: MessengerMessageState) => {
    change(company, chatRoom, (before) => ({
      ...before,
      messages: before.messages.map((one) => (one.messageId === messageId ? { ...message, state } : one)),
    }));
    pushToTask(company, task, customer, { __tpe: 'MessageStateUpdated', messageId });
  };
  later(600, () => setState({ __tpe: 'SentSuccessfully', at: Date.now() }));
  later(1500, () => {
    change(company, chatRoom, (before) => ({ ...before, reads: { ...before.reads, otherPartyDeliver: messageId } }));
    pushToTask(company, task, customer, { __tpe: 'OtherPartyDelivered', messageId });
  });
  later(4000, () => {
    change(company, chatRoom, (before) => ({ ...before, reads: { ...before.reads, otherPartyRead: messageId } }));
    pushToTask(company, task, customer, { __tpe: 'MessageRead', messageId });
  });
  if (messages.length % 2 === 0) {
    later(8000, () => writeAsCustomer(company, chatRoom, replies[messages.length % replies.length]!));
  }
  return messageId;
};
