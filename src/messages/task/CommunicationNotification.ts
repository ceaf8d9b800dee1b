import { boolean, type Type, taggedUnion } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';
import { NotifiableCommunicationNotification } from './NotifiableCommunicationNotification';

/** An event in a task's conversation. */
export const CommunicationNotification = taggedUnion('CommunicationNotification', {
  MessageRead: { messageId: CommunicationMessageId },
  OtherPartyDelivered: { messageId: CommunicationMessageId },
  MessageStateUpdated: { messageId: CommunicationMessageId },
  MessageAppended: NotifiableCommunicationNotification.members.MessageAppended,
  Typing: { enabled: boolean },
});
export type CommunicationNotification = Type<typeof CommunicationNotification>;
