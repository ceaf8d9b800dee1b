import { family, optional, type Type, text } from '../../core/Codec';
import { FacebookPsid } from '../shared/Ids';

/** The channel of a chat, and how it names the customer's conversation. */
export const ChatType = family('ChatType', {
  MessengerChat: { chatRoom: FacebookPsid },
  AppleBusinessChat: { chatRoom: text },
  AzureBotServicesChat: { chatRoom: text, channelId: text, displayName: optional(text) },
});
export type ChatType = Type<typeof ChatType>;
