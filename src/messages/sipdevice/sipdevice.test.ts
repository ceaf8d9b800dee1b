import { testWire } from '../../../test/wire';
import { DeviceConfigUpdate } from './DeviceConfigUpdate';
import { DeviceDetailUpdated } from './DeviceDetailUpdated';
import { DeviceModel } from './DeviceModel';
import { SIPDeviceAvailability } from './SIPDeviceAvailability';

const id = (last: number) => `"00000000-0000-1000-8000-00000000000${last}"`;

testWire([
  {
    title: 'a configured phone with what it need not say',
    codec: DeviceConfigUpdate,
    json: `{"device":{"id":${id(1)},"location":"Hall","enabled":true,"aor":"hall@example.com","teams":[],"mac":"0015","model":{"__tpe":"T42","programmableButtons":5}},"__tpe":"DeviceUpdated"}`,
    written: `{"device":{"id":${id(1)},"location":"Hall","enabled":true,"aor":"hall@example.com","teams":[],"mac":"0015","model":{"__tpe":"T42"},"call":{"userForOutboundCalls":false}},"__tpe":"DeviceUpdated"}`,
  },
  {
    title: 'no phones at all',
    codec: DeviceConfigUpdate,
    json: '{"__tpe":"AllDevices"}',
    written: '{"devices":[],"challenges":[],"__tpe":"AllDevices"}',
  },
  {
    title: 'buttons that show a user, a phone and nothing',
    codec: DeviceModel,
    json: `{"programmableButtons":[{"deviceOrUser":{"R":${id(1)}},"__tpe":"BLFSubscription"},{"deviceOrUser":{"L":${id(2)}},"__tpe":"BLFSubscription"},{"__tpe":"Empty"}],"expansionModule":1,"__tpe":"T46"}`,
  },
  {
    title: 'a model that has to name its expansion module',
    codec: DeviceModel,
    json: '{"__tpe":"T46S"}',
    refused: 'Failed to read T46S.expansionModule: Int',
  },
  {
    title: 'who is signed in to which phone',
    codec: DeviceDetailUpdated,
    json: `{"loggedIn":{${id(1)}:[${id(2)},"1766620800000"]},"__tpe":"FullUpdate"}`,
    written: `{"devices":[],"loggedIn":{${id(1)}:[${id(2)},"1766620800000"]},"lowPriorityUsers":{},"__tpe":"FullUpdate"}`,
  },
  {
    title: 'a sign-in without its time',
    codec: DeviceDetailUpdated,
    json: `{"loggedIn":{${id(1)}:[${id(2)}]},"__tpe":"FullUpdate"}`,
    refused: 'Failed to read FullUpdate.loggedIn: MapExpected type string, got undefined',
  },
  {
    title: 'a phone that nobody uses any more',
    codec: DeviceDetailUpdated,
    json: `{"deviceId":${id(1)},"__tpe":"LoggedIn"}`,
    written: `{"deviceId":${id(1)},"lowPriority":false,"__tpe":"LoggedIn"}`,
  },
  { title: 'no phone is assigned', codec: SIPDeviceAvailability, json: '{"__tpe":"DeviceAssignmentChanged"}' },
]);
