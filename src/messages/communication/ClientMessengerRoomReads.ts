import { optional, record, type Type } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/** The last message that each side of a conversation has read or received, which includes all earlier messages. */
export const ClientMessengerRoomReads = record('ClientMessengerRoomReads', {
  userRead: optional(CommunicationMessageId),
  otherPartyRead: optional(CommunicationMessageId),
  otherPartyDeliver: optional(CommunicationMessageId),
});
export type ClientMessengerRoomReads = Type<typeof ClientMessengerRoomReads>;
