import { boolean, family, optional, type Type, text } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/** Which messages of a conversation to page through. */
export const ConversationQuery = family('ConversationQuery', {
  FullTextQuery: { fullText: text },
  /** The messages after `from` or before it; without it, from the newest back. */
  PagedQuery: { newer: boolean, from: optional(CommunicationMessageId) },
});
export type ConversationQuery = Type<typeof ConversationQuery>;
