import { enumeration, optional, record, set, type Type, taggedUnion, text } from '../../core/Codec';
import { CommunicationMessageId, FacebookPsid } from '../shared/Ids';
import { AppleMessageType } from './AppleMessageType';
import { MessageAttachment } from './MessageAttachment';

const MessengerMessageType = enumeration(
  'MessengerMessageType',
  'Response',
  'EventReminder',
  'ReservationUpdate',
  'AppointmentUpdate',
  'ShippingUpdate',
);
const AzureBotMessageType = taggedUnion('MessageType', { SimpleMessage: { text } });

/** The conversation to send a message to, and the data that its channel requires. */
const MessageContext = taggedUnion('MessageContext', {
  MessengerConversation: { chatRoom: FacebookPsid, messageType: MessengerMessageType },
  AppleBusinessChatConversation: { chatRoom: text, content: AppleMessageType },
  AzureBotServicesChatConversation: { chatRoom: text, content: AzureBotMessageType },
});

/**
 * A message to send to a customer. The service repeats `localId` when it pushes the new message, so that the app
 * recognises its own message.
 */
export const SendMessageData = record('SendMessageData', {
  context: MessageContext,
  messageText: optional(text),
  attachments: set(MessageAttachment),
  localId: CommunicationMessageId,
});
export type SendMessageData = Type<typeof SendMessageData>;
