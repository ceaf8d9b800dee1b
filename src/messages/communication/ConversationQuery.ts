import { boolean, optional, type Type, taggedUnion, text } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/** Selects the messages of a conversation to load. */
export const ConversationQuery = taggedUnion('ConversationQuery', {
  FullTextQuery: { fullText: text },
  /** The messages after `from` if `newer`, otherwise those before it. Without `from`, the newest messages. */
  PagedQuery: { newer: boolean, from: optional(CommunicationMessageId) },
});
export type ConversationQuery = Type<typeof ConversationQuery>;
