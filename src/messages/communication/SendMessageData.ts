import { enumeration, family, optional, record, set, type Type, text } from '../../core/Codec';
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
const AzureBotMessageType = family('MessageType', { SimpleMessage: { text } });

/** Where a message goes, and what that channel needs to know. */
const MessageContext = family('MessageContext', {
  MessengerConversation: { chatRoom: FacebookPsid, messageType: MessengerMessageType },
  AppleBusinessChatConversation: { chatRoom: text, content: AppleMessageType },
  AzureBotServicesChatConversation: { chatRoom: text, content: AzureBotMessageType },
});

/** A message to send to a customer. The service names it by `localId` when it announces it. */
export const SendMessageData = record('SendMessageData', {
  context: MessageContext,
  messageText: optional(text),
  attachments: set(MessageAttachment),
  localId: CommunicationMessageId,
});
export type SendMessageData = Type<typeof SendMessageData>;
