import { array, set } from '../../core/Codec';
import { segment } from '../../core/HttpRequest';
import { pagedQuery, pagedResult } from '../../core/PagedQuery';
import { ClientMessengerRoomReads } from '../../messages/communication/ClientMessengerRoomReads';
import { ConversationQuery } from '../../messages/communication/ConversationQuery';
import { MessengerMessage } from '../../messages/communication/MessengerMessage';
import { SendMessageData } from '../../messages/communication/SendMessageData';
import { CommunicationMessageId, type FacebookPsid, type GatewayId } from '../../messages/shared/Ids';
import { type Operations, operation } from './operation';

/** URL path of a messenger conversation with a customer. */
export const conversationPath = (chatRoom: FacebookPsid) => `messenger/${segment(chatRoom)}`;

/** Conversations with customers on messengers. */
export const MessengerConversationRouting = {
  queryMessages: operation('POST', (chatRoom: FacebookPsid) => `${conversationPath(chatRoom)}/query`, {
    body: pagedQuery(ConversationQuery),
    answer: pagedResult(MessengerMessage),
    once: false,
  }),
  getMessages: operation('POST', (chatRoom: FacebookPsid) => `${conversationPath(chatRoom)}/get`, {
    body: array(CommunicationMessageId),
    answer: set(MessengerMessage),
    once: false,
  }),
  getReads: operation('GET', (chatRoom: FacebookPsid) => `${conversationPath(chatRoom)}/read`, {
    answer: ClientMessengerRoomReads,
  }),
  markRead: operation(
    'POST',
    (chatRoom: FacebookPsid, messageId: CommunicationMessageId) => `${conversationPath(chatRoom)}/read/${messageId}`,
    { once: false },
  ),
  sendMessage: operation('POST', (gatewayId: GatewayId) => `communication/${gatewayId}/send`, {
    body: SendMessageData,
    answer: CommunicationMessageId,
    once: true,
    written: true,
  }),
};
export type MessengerConversationRouting = Operations<typeof MessengerConversationRouting>;
