import { either, optional, type Type, taggedUnion } from '../../core/Codec';
import { ContactId, CustomerDeviceId, E164, UserId } from '../shared/Ids';

/** A party of a call. */
export const CallEndPoint = taggedUnion('CallEndPoint', {
  /** `numberOrUser` is the phone number or the linked user through which the contact takes part. */
  ContactEndPoint: { contactId: ContactId, numberOrUser: optional(either(E164, UserId)) },
  UserEndPoint: { userId: UserId },
  DeviceEndPoint: { deviceId: CustomerDeviceId },
  AnonymousEndPoint: {},
});
export type CallEndPoint = Type<typeof CallEndPoint>;
