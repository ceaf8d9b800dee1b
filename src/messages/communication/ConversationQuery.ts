import { boolean, optional, type Type, taggedUnion, text } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/** Selects which messages of a conversation to load. */
export const ConversationQuery = taggedUnion('ConversationQuery', {
  FullTextQuery: { fullText: text },
  /**
   * Loads the messages after `from` if `newer` is true, otherwise those before `from`. If `newer` is false and `from`
   * is absent, loads the newest messages.
   */
  PagedQuery: { newer: boolean, from: optional(CommunicationMessageId) },
});
export type ConversationQuery = Type<typeof ConversationQuery>;
