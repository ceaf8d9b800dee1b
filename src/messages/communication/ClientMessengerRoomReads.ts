import { optional, record, type Type } from '../../core/Codec';
import { CommunicationMessageId } from '../shared/Ids';

/** The last message of a conversation that each side has read or received; all before it count too. */
export const ClientMessengerRoomReads = record('ClientMessengerRoomReads', {
  userRead: optional(CommunicationMessageId),
  otherPartyRead: optional(CommunicationMessageId),
  otherPartyDeliver: optional(CommunicationMessageId),
});
export type ClientMessengerRoomReads = Type<typeof ClientMessengerRoomReads>;
