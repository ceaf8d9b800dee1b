import { optional, type Type, taggedUnion, text } from '../../core/Codec';
import { FacebookPsid } from '../shared/Ids';

/** The channel of a chat, with the id of the conversation in that channel. */
export const ChatType = taggedUnion('ChatType', {
  MessengerChat: { chatRoom: FacebookPsid },
  AppleBusinessChat: { chatRoom: text },
  AzureBotServicesChat: { chatRoom: text, channelId: text, displayName: optional(text) },
});
export type ChatType = Type<typeof ChatType>;
