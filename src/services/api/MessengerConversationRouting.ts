import { array, set } from '../../core/Codec';
import { encodeSegment } from '../../core/HttpRequest';
import { pagedQuery, pagedResult } from '../../core/PagedQuery';
import { ClientMessengerRoomReads } from '../../messages/communication/ClientMessengerRoomReads';
import { ConversationQuery } from '../../messages/communication/ConversationQuery';
import { MessengerMessage } from '../../messages/communication/MessengerMessage';
import { SendMessageData } from '../../messages/communication/SendMessageData';
import { CommunicationMessageId, type FacebookPsid, type GatewayId } from '../../messages/shared/Ids';
import { defineOperation, type Operations } from './operation';

/** URL path of a messenger conversation with a customer. */
export const conversationPath = (chatRoom: FacebookPsid) => `messenger/${encodeSegment(chatRoom)}`;

/** Conversations with customers on messengers. */
export const MessengerConversationRouting = {
  queryMessages: defineOperation('POST', (chatRoom: FacebookPsid) => `${conversationPath(chatRoom)}/query`, {
    body: pagedQuery(ConversationQuery),
    responseCodec: pagedResult(MessengerMessage),
    once: false,
  }),
  getMessages: defineOperation('POST', (chatRoom: FacebookPsid) => `${conversationPath(chatRoom)}/get`, {
    body: array(CommunicationMessageId),
    responseCodec: set(MessengerMessage),
    once: false,
  }),
  getReads: defineOperation('GET', (chatRoom: FacebookPsid) => `${conversationPath(chatRoom)}/read`, {
    responseCodec: ClientMessengerRoomReads,
  }),
  markRead: defineOperation(
    'POST',
    (chatRoom: FacebookPsid, messageId: CommunicationMessageId) => `${conversationPath(chatRoom)}/read/${messageId}`,
    { once: false },
  ),
  sendMessage: defineOperation('POST', (gatewayId: GatewayId) => `communication/${gatewayId}/send`, {
    body: SendMessageData,
    responseCodec: CommunicationMessageId,
    once: true,
    hasUserInput: true,
  }),
};
export type MessengerConversationRouting = Operations<typeof MessengerConversationRouting>;
