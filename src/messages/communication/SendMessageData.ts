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

/** The conversation that a message is sent to, with the data that its channel requires. */
const MessageContext = taggedUnion('MessageContext', {
  MessengerConversation: { chatRoom: FacebookPsid, messageType: MessengerMessageType },
  AppleBusinessChatConversation: { chatRoom: text, content: AppleMessageType },
  AzureBotServicesChatConversation: { chatRoom: text, content: AzureBotMessageType },
});

/** A message to send to a customer. The service pushes the new message with the same `localId`. */
export const SendMessageData = record('SendMessageData', {
  context: MessageContext,
  messageText: optional(text),
  attachments: set(MessageAttachment),
  localId: CommunicationMessageId,
});
export type SendMessageData = Type<typeof SendMessageData>;
