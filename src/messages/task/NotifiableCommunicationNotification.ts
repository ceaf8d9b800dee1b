import { boolean, instant, optional, type Type, taggedUnion } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/** An event in a task's conversation that users get a notification about. */
export const NotifiableCommunicationNotification = taggedUnion('NotifiableCommunicationNotification', {
  MessageAppended: {
    messageId: CommunicationMessageId,
    outgoing: boolean,
    botHandled: boolean,
    dueChangedTo: optional(instant),
    /** The id that the sender's app gave the message. */
    localId: optional(CommunicationMessageId),
  },
});
export type NotifiableCommunicationNotification = Type<typeof NotifiableCommunicationNotification>;
