import { testWire } from '../../../test/wire';
import { DeviceConfigUpdate } from './DeviceConfigUpdate';
import { DeviceDetailUpdated } from './DeviceDetailUpdated';
import { DeviceModel } from './DeviceModel';
import { SIPDeviceAvailability } from './SIPDeviceAvailability';

const id = (last: number) => `"00000000-0000-1000-8000-00000000000${last}"`;

testWire([
  {
    title: 'reads a configured phone with default values',
    codec: DeviceConfigUpdate,
    json: `{"device":{"id":${id(1)},"location":"Hall","enabled":true,"aor":"hall@example.com","teams":[],"mac":"0015","model":{"__tpe":"T42","programmableButtons":5}},"__tpe":"DeviceUpdated"}`,
    written: `{"device":{"id":${id(1)},"location":"Hall","enabled":true,"aor":"hall@example.com","teams":[],"mac":"0015","model":{"__tpe":"T42"},"call":{"userForOutboundCalls":false}},"__tpe":"DeviceUpdated"}`,
  },
  {
    title: 'reads missing lists of phones as empty',
    codec: DeviceConfigUpdate,
    json: '{"__tpe":"AllDevices"}',
    written: '{"devices":[],"challenges":[],"__tpe":"AllDevices"}',
  },
  {
    title: 'reads buttons that show a user or a phone, and an empty button',
    codec: DeviceModel,
    json: `{"programmableButtons":[{"deviceOrUser":{"R":${id(1)}},"__tpe":"BLFSubscription"},{"deviceOrUser":{"L":${id(2)}},"__tpe":"BLFSubscription"},{"__tpe":"Empty"}],"expansionModule":1,"__tpe":"T46"}`,
  },
  {
    title: 'rejects a model without its expansion module',
    codec: DeviceModel,
    json: '{"__tpe":"T46S"}',
    refused: 'Failed to read T46S.expansionModule: Int',
  },
  {
    title: 'reads the users who are signed in to phones',
    codec: DeviceDetailUpdated,
    json: `{"loggedIn":{${id(1)}:[${id(2)},"1766620800000"]},"__tpe":"FullUpdate"}`,
    written: `{"devices":[],"loggedIn":{${id(1)}:[${id(2)},"1766620800000"]},"lowPriorityUsers":{},"__tpe":"FullUpdate"}`,
  },
  {
    title: 'rejects a signed-in user without the time of the sign-in',
    codec: DeviceDetailUpdated,
    json: `{"loggedIn":{${id(1)}:[${id(2)}]},"__tpe":"FullUpdate"}`,
    refused: 'Failed to read FullUpdate.loggedIn: MapExpected type string, got undefined',
  },
  {
    title: 'reads a phone that its user has signed out of',
    codec: DeviceDetailUpdated,
    json: `{"deviceId":${id(1)},"__tpe":"LoggedIn"}`,
    written: `{"deviceId":${id(1)},"lowPriority":false,"__tpe":"LoggedIn"}`,
  },
  {
    title: 'reads that no phone is assigned',
    codec: SIPDeviceAvailability,
    json: '{"__tpe":"DeviceAssignmentChanged"}',
  },
]);
