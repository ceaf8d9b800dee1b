import { array, either, int32, type Type, taggedUnion, withDefault } from '../../core/Codec';
import { CustomerDeviceId, UserId } from '../shared/Ids';

/** What a programmable button does. `BLFSubscription` (busy lamp field) shows whether a user or desk phone is busy. */
const ButtonAction = taggedUnion('ButtonAction', {
  BLFSubscription: { deviceOrUser: either(CustomerDeviceId, UserId) },
  Empty: {},
});

const buttons = { programmableButtons: withDefault(array(ButtonAction), []) };
const extensible = { ...buttons, expansionModule: int32 };

/** The desk phone models that the service can configure. */
export const DeviceModel = taggedUnion('DeviceModel', {
  // Yealink
  CP860: {},
  T19P_E2: {},
  T20P: {},
  T21P_E2: {},
  T22P: {},
  T23G: {},
  T23P: {},
  T26P: {},
  T28P: buttons,
  T31: {},
  T42: {},
  T42S: {},
  T46: extensible,
  T46S: extensible,
  T52S: {},
  T56A: {},
  W52P: {},
  W60B: {},
  // Snom
  D715: buttons,
  D735: buttons,
  D785: buttons,
});
export type DeviceModel = Type<typeof DeviceModel>;
