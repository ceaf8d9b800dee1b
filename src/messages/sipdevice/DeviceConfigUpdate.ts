import { array, instant, record, type Type, taggedUnion, text, withDefault } from '../../core/Codec';
import { CustomerDeviceId } from '../shared/Ids';
import { CustomerDevice } from './CustomerDevice';
import { DeviceModel } from './DeviceModel';

/** A desk phone that has contacted the service but is not configured yet. */
const ChallengedDevice = record('ChallengedDevice', {
  mac: text,
  model: DeviceModel,
  challengedAt: instant,
  details: text,
  id: CustomerDeviceId,
  location: text,
});

/** Pushed when the configuration of the company's desk phones changes. */
export const DeviceConfigUpdate = taggedUnion('DeviceConfigUpdate', {
  AllDevices: {
    devices: withDefault(array(CustomerDevice), []),
    challenges: withDefault(array(ChallengedDevice), []),
  },
  DeviceUpdated: { device: CustomerDevice },
  ChallengedDeviceUpdated: { device: ChallengedDevice },
  RemoveDevice: { deviceId: CustomerDeviceId },
});
export type DeviceConfigUpdate = Type<typeof DeviceConfigUpdate>;
