import {
  array,
  boolean,
  family,
  instant,
  map,
  optional,
  record,
  set,
  type Type,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { CustomerDeviceId, TeamId, UserId } from '../shared/Ids';
import { DeviceModel } from './DeviceModel';

const DeviceDetail = record('DeviceDetail', {
  id: CustomerDeviceId,
  location: text,
  model: DeviceModel,
  teams: set(TeamId),
  mac: text,
});

/** Who is signed in to which desk phone. */
export const DeviceDetailUpdated = family('DeviceDetailUpdated', {
  FullUpdate: {
    devices: withDefault(array(DeviceDetail), []),
    loggedIn: map(CustomerDeviceId, tuple(UserId, instant)),
    lowPriorityUsers: withDefault(map(CustomerDeviceId, UserId), new Map()),
  },
  Updated: { device: DeviceDetail },
  Deactivated: { deviceId: CustomerDeviceId },
  LoggedIn: {
    deviceId: CustomerDeviceId,
    userId: optional(UserId),
    lowPriority: withDefault(boolean, false),
  },
});
export type DeviceDetailUpdated = Type<typeof DeviceDetailUpdated>;
