import { optional, record, type Type, taggedUnion, text } from '../../core/Codec';
import { CustomerDeviceId, UserId } from '../shared/Ids';

const AvailableDevice = record('AvailableDevice', { id: CustomerDeviceId, location: text });

/** Pushed when a user signs in to or out of an available desk phone, or when the assigned desk phone changes. */
export const SIPDeviceAvailability = taggedUnion('SIPDeviceAvailability', {
  LoginToAvailableDevice: { userId: UserId, device: AvailableDevice },
  LogoutFromAvailableDevice: { userId: UserId },
  DeviceAssignmentChanged: { deviceId: optional(CustomerDeviceId) },
});
export type SIPDeviceAvailability = Type<typeof SIPDeviceAvailability>;
