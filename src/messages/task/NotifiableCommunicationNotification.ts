import { boolean, family, instant, optional, type Type } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/** What the feed tells of a task's conversation. */
export const NotifiableCommunicationNotification = family('NotifiableCommunicationNotification', {
  MessageAppended: {
    messageId: CommunicationMessageId,
    outgoing: boolean,
    botHandled: boolean,
    dueChangedTo: optional(instant),
    /** The id under which this app sent it. */
    localId: optional(CommunicationMessageId),
  },
});
export type NotifiableCommunicationNotification = Type<typeof NotifiableCommunicationNotification>;
