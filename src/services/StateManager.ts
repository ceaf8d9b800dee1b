import { JsonFailure } from '../core/JsonFailure';
import { Effect } from '../effect';
import { RecentDial } from '../messages/call/RecentDial';
import type { WebRTCMediaSource } from '../messages/call/WebRTCMediaSource';
import type { CustomerConfigId, UserId } from '../messages/shared/Ids';
import { isAndroid } from '../platform/Platform';
import * as Native from '../platform/StateManagerModule';

interface Session {
  readonly customerId: CustomerConfigId;
  readonly userId: UserId;
}

/** Tells the app's native code who is signed in, and reads the push address, redialled calls and phone settings. */
export const StateManager = {
  login: ({ customerId, userId, userName }: Session & { readonly userName: string }) =>
    Native.login(customerId, userId, userName),
  logout: ({ customerId, userId }: Session) => Native.logout(customerId, userId),
  appId: Effect.map(
    Native.getAppId,
    (appId): WebRTCMediaSource => ({ __tpe: isAndroid ? 'FireBase' : 'APNSource', appId }),
  ),
  recentDial: Effect.flatMap(Native.getRecentDial, (json) => {
    const dial = RecentDial.read(json);
    return dial instanceof JsonFailure ? Effect.fail(dial) : Effect.succeed(dial);
  }),
  isIgnoringBatteryOptimisations: Native.isIgnoringAndroidOpts,
  requestIgnoreBatteryOptimisations: Native.requestIgnoreAndroidOpts,
  readSimNumber: Native.readSimNumber,
};
export type StateManager = typeof StateManager;
