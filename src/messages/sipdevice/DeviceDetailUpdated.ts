import {
  array,
  boolean,
  instant,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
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

/** Pushed when a desk phone changes, or when a user signs in to or out of a desk phone. */
export const DeviceDetailUpdated = taggedUnion('DeviceDetailUpdated', {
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
