import { optional, record, type Type } from '../../core/Codec';
import { ContactId, E164, UserId } from '../shared/Ids';

/** A call that the user redials from the phone's call list. */
export const RecentDial = record('RecentDial', {
  contactId: optional(ContactId),
  userId: optional(UserId),
  contactNumber: optional(E164),
});
export type RecentDial = Type<typeof RecentDial>;
