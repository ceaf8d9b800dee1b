import { either, family, optional, type Type } from '../../core/Codec';
import { ContactId, CustomerDeviceId, E164, UserId } from '../shared/Ids';

/** One party of a call. */
export const CallEndPoint = family('CallEndPoint', {
  /** The number of the contact, or the user linked to it, that takes part. */
  ContactEndPoint: { contactId: ContactId, numberOrUser: optional(either(E164, UserId)) },
  UserEndPoint: { userId: UserId },
  DeviceEndPoint: { deviceId: CustomerDeviceId },
  AnonymousEndPoint: {},
});
export type CallEndPoint = Type<typeof CallEndPoint>;
