import { boolean, duration, optional, record, set, type Type, text, withDefault } from '../../core/Codec';
import { CustomerDeviceId, E164, TeamId, UserId } from '../shared/Ids';
import { DeviceModel } from './DeviceModel';

const DeviceForwardCall = record('DeviceForwardCall', { delay: optional(duration), destination: E164 });

const DeviceCallSettings = record('DeviceCallSettings', {
  forward: optional(DeviceForwardCall),
  userForOutboundCalls: withDefault(boolean, false),
});

/** A desk phone that is configured in the service. */
export const CustomerDevice = record('CustomerDevice', {
  id: CustomerDeviceId,
  location: text,
  enabled: boolean,
  /** The phone's SIP address (address of record), such as "hall@example.com". */
  aor: text,
  teams: set(TeamId),
  assigned: optional(UserId),
  mac: text,
  model: DeviceModel,
  call: withDefault(DeviceCallSettings, { userForOutboundCalls: false }),
  note: optional(text),
});
export type CustomerDevice = Type<typeof CustomerDevice>;
