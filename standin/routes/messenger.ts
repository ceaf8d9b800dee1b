import { array } from '../../src/core/Codec';
import { compareIds } from '../../src/core/Id';
import { pagedQuery } from '../../src/core/PagedQuery';
import { ClientMessengerRoomReads } from '../../src/messages/communication/ClientMessengerRoomReads';
import { ConversationQuery } from '../../src/messages/communication/ConversationQuery';
import { MessengerMessage } from '../../src/messages/communication/MessengerMessage';
import { SendMessageData } from '../../src/messages/communication/SendMessageData';
import { CommunicationMessageId, FacebookPsid, FileId, GatewayId } from '../../src/messages/shared/Ids';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import { findLatestTask, markMessengerRead, readsOf, sendToCustomer } from '../changes/messengerMessages';
import type { Company } from '../company/company';
import { canSeeTask } from '../getVisibleTask';
import { makeTextMatcher } from '../makeTextMatcher';
import { makePageReply } from '../paging';
import { download, getOrRefuse, json, noContent, refuse, requireText } from '../reply';
import { path, route } from '../route';

interface MessengerRequest {
  readonly company: Company;
  readonly person: UserInfo;
}
/** Returns a conversation, or refuses the request if the user may not see the latest task of the conversation. */
const conversationOf = ({ company, person }: MessengerRequest, chatRoom: FacebookPsid) => {
  const conversation = getOrRefuse(company.conversations, chatRoom, 'conversation');
  const task = findLatestTask(company, chatRoom);
  return !task || canSeeTask(person, task) ? conversation : refuse(403, 'You are not a member of the workspace');
};
const messageOf = (asked: MessengerRequest, chatRoom: FacebookPsid, messageId: CommunicationMessageId) =>
  conversationOf(asked, chatRoom).messages.find((message) => message.messageId === messageId) ??
  refuse(404, 'No such message');

/**
 * Returns the messages that match a query: newest first, or oldest first if `newer` is set. If `from` is set, returns
 * only the messages before it, or after it if `newer` is set.
 */
const findMessages = (messages: readonly MessengerMessage[], query: ConversationQuery): readonly MessengerMessage[] => {
  if (query.__tpe === 'FullTextQuery') {
    const hasText = makeTextMatcher(query.fullText);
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
    respond: (request) =>
      makePageReply(
        request,
        MessengerMessage,
        ({ messageId }) => messageId,
        (query) => findMessages(conversationOf(request, request.pathValues[0]).messages, query),
        // Within a page, messages are in chronological order.
        (page) => [...page].sort((a, b) => compareIds(a.messageId, b.messageId)),
      ),
  }),
  route({
    method: 'POST',
    path: path`/messenger/${FacebookPsid}/get`,
    body: array(CommunicationMessageId),
    respond: (request) => {
      const wanted = new Set(request.body);
      const { messages } = conversationOf(request, request.pathValues[0]);
      return json(
        array(MessengerMessage),
        messages.filter(({ messageId }) => wanted.has(messageId)),
      );
    },
  }),
  route({
    method: 'GET',
    path: path`/messenger/${FacebookPsid}/read`,
    respond: (request) =>
      json(ClientMessengerRoomReads, readsOf(conversationOf(request, request.pathValues[0]), request.person.id)),
  }),
  route({
    method: 'POST',
    path: path`/messenger/${FacebookPsid}/read/${CommunicationMessageId}`,
    respond: (request) => {
      const { company, person, pathValues } = request;
      const [chatRoom, messageId] = pathValues;
      const { taskId } = messageOf(request, chatRoom, messageId);
      markMessengerRead(company, chatRoom, getOrRefuse(company.tasks, taskId, 'task'), person.id, messageId);
      return noContent;
    },
  }),
  route({
    method: 'POST',
    path: path`/communication/${GatewayId}/send`,
    body: SendMessageData,
    respond: (request) => {
      const { company, person, pathValues, body } = request;
      const { context } = body;
      if (context.__tpe !== 'MessengerConversation')
        return refuse(400, 'The gateway only supports messenger conversations');
      const { chatRoom } = context;
      if (body.attachments.size === 0) requireText(body.messageText ?? '');
      if (conversationOf(request, chatRoom).gwId !== pathValues[0])
        return refuse(404, 'The gateway has no such conversation');
      const task = findLatestTask(company, chatRoom);
      if (!task || task.result) return refuse(409, 'The conversation is closed');
      return json(CommunicationMessageId, sendToCustomer(company, chatRoom, task, person.id, body));
    },
  }),
  route({
    method: 'GET',
    path: path`/messenger/${FacebookPsid}/file/${CommunicationMessageId}/${FileId}`,
    access: 'file',
    respond: (request) => {
      const [chatRoom, messageId, fileId] = request.pathValues;
      const isHere = [...messageOf(request, chatRoom, messageId).attachments].some((file) => file.fileId === fileId);
      return isHere
        ? download(getOrRefuse(request.company.files, fileId, 'file'))
        : refuse(404, 'The message has no such file');
    },
  }),
];
