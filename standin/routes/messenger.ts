import { array } from '../../src/core/Codec';
import { compareIds } from '../../src/core/Id';
import { pagedQuery } from '../../src/core/PagedQuery';
import { ClientMessengerRoomReads } from '../../src/messages/communication/ClientMessengerRoomReads';
import { ConversationQuery } from '../../src/messages/communication/ConversationQuery';
import { MessengerMessage } from '../../src/messages/communication/MessengerMessage';
import { SendMessageData } from '../../src/messages/communication/SendMessageData';
import { CommunicationMessageId, FacebookPsid, FileId, GatewayId } from '../../src/messages/shared/Ids';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import { currentTask, markMessengerRead, readsOf, sendToCustomer } from '../changes/messengerMessages';
import type { Company } from '../company/company';
import { findsText } from '../findsText';
import { answerPage } from '../paging';
import { done, download, json, known, refuse, written } from '../reply';
import { path, route } from '../route';
import { maySee } from '../taskOf';

interface Asked {
  readonly company: Company;
  readonly person: UserInfo;
}
/** Returns a conversation, or refuses the request if the user may not see the current task of the conversation. */
const conversationOf = ({ company, person }: Asked, chatRoom: FacebookPsid) => {
  const conversation = known(company.conversations, chatRoom, 'conversation');
  const task = currentTask(company, chatRoom);
  return !task || maySee(person, task) ? conversation : refuse(403, 'The workspace is for others');
};
const messageOf = (asked: Asked, chatRoom: FacebookPsid, messageId: CommunicationMessageId) =>
  conversationOf(asked, chatRoom).messages.find((message) => message.messageId === messageId) ??
  refuse(404, 'No such message');

/** The messages that match a query, starting with the one nearest to `from`, or with the newest. */
const find = (messages: readonly MessengerMessage[], query: ConversationQuery): readonly MessengerMessage[] => {
  if (query.__tpe === 'FullTextQuery') {
    const hasText = findsText(query.fullText);
    return messages.filter(({ messageText }) => hasText(messageText)).reverse();
  }
  const { newer, from } = query;
  const side = messages.filter(
    ({ messageId }) => !from || (compareIds(messageId, from) > 0 === newer && messageId !== from),
  );
  return newer ? side : side.reverse();
};

export const messenger = [
  route({
    method: 'POST',
    path: path`/messenger/${FacebookPsid}/query`,
    body: pagedQuery(ConversationQuery),
    answer: (call) =>
      answerPage(
        call,
        MessengerMessage,
        ({ messageId }) => messageId,
        (query) => find(conversationOf(call, call.at[0]).messages, query),
        // Within a page, messages are in chronological order.
        (page) => [...page].sort((a, b) => compareIds(a.messageId, b.messageId)),
      ),
  }),
  route({
    method: 'POST',
    path: path`/messenger/${FacebookPsid}/get`,
    body: array(CommunicationMessageId),
    answer: (call) => {
      const wanted = new Set(call.body);
      const { messages } = conversationOf(call, call.at[0]);
      return json(
        array(MessengerMessage),
        messages.filter(({ messageId }) => wanted.has(messageId)),
      );
    },
  }),
  route({
    method: 'GET',
    path: path`/messenger/${FacebookPsid}/read`,
    answer: (call) => json(ClientMessengerRoomReads, readsOf(conversationOf(call, call.at[0]), call.person.id)),
  }),
  route({
    method: 'POST',
    path: path`/messenger/${FacebookPsid}/read/${CommunicationMessageId}`,
    answer: (call) => {
      const { company, person, at } = call;
      const [chatRoom, messageId] = at;
      const { taskId } = messageOf(call, chatRoom, messageId);
      markMessengerRead(company, chatRoom, known(company.tasks, taskId, 'task'), person.id, messageId);
      return done;
    },
  }),
  route({
    method: 'POST',
    path: path`/communication/${GatewayId}/send`,
    body: SendMessageData,
    answer: (call) => {
      const { company, person, at, body } = call;
      const { context } = body;
      if (context.__tpe !== 'MessengerConversation') return refuse(400, 'The gateway only speaks Messenger');
      const { chatRoom } = context;
      if (body.attachments.size === 0) written(body.messageText ?? '');
      if (conversationOf(call, chatRoom).gwId !== at[0]) return refuse(404, 'The gateway has no such conversation');
      const task = currentTask(company, chatRoom);
      if (!task || task.result) return refuse(409, 'The conversation is closed');
      return json(CommunicationMessageId, sendToCustomer(company, chatRoom, task, person.id, body));
    },
  }),
  route({
    method: 'GET',
    path: path`/messenger/${FacebookPsid}/file/${CommunicationMessageId}/${FileId}`,
    access: 'file',
    answer: (call) => {
      const [chatRoom, messageId, fileId] = call.at;
      const isHere = [...messageOf(call, chatRoom, messageId).attachments].some((file) => file.fileId === fileId);
      return isHere ? download(known(call.company.files, fileId, 'file')) : refuse(404, 'The message has no such file');
    },
  }),
];
