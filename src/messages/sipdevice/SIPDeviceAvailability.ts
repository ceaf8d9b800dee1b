import { family, optional, record, type Type, text } from '../../core/Codec';
import { CustomerDeviceId, UserId } from '../shared/Ids';

const AvailableDevice = record('AvailableDevice', { id: CustomerDeviceId, location: text });

/** Users signing in to free desk phones and out of them. */
export const SIPDeviceAvailability = family('SIPDeviceAvailability', {
  LoginToAvailableDevice: { userId: UserId, device: AvailableDevice },
  LogoutFromAvailableDevice: { userId: UserId },
  DeviceAssignmentChanged: { deviceId: optional(CustomerDeviceId) },
});
export type SIPDeviceAvailability = Type<typeof SIPDeviceAvailability>;
