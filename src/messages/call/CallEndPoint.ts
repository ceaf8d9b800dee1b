import { either, optional, type Type, taggedUnion } from '../../core/Codec';
import { ContactId, CustomerDeviceId, E164, UserId } from '../shared/Ids';

/** A party to a call. */
export const CallEndPoint = taggedUnion('CallEndPoint', {
  /** `numberOrUser` says how the contact takes part: by phone number, or as a user of the service. */
  ContactEndPoint: { contactId: ContactId, numberOrUser: optional(either(E164, UserId)) },
  UserEndPoint: { userId: UserId },
  DeviceEndPoint: { deviceId: CustomerDeviceId },
  AnonymousEndPoint: {},
});
export type CallEndPoint = Type<typeof CallEndPoint>;
