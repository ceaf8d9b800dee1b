import { optional, record, type Type } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/**
 * How far a messenger conversation has been read by users, read by the customer, and delivered to the customer. Each
 * field is the id of the last such message. All earlier messages have been read or delivered too.
 */
export const ClientMessengerRoomReads = record('ClientMessengerRoomReads', {
  userRead: optional(CommunicationMessageId),
  otherPartyRead: optional(CommunicationMessageId),
  otherPartyDeliver: optional(CommunicationMessageId),
});
export type ClientMessengerRoomReads = Type<typeof ClientMessengerRoomReads>;
