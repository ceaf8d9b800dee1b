import type { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';
import { randomBytes } from './Random';

interface RNStateManagerModule {
  readonly login: (customerId: string, userId: string, loginName: string) => Promise<unknown>;
  /** Logs the user out and ends all calls that the native module shows in its own screens. */
  readonly logout: (customerId: string, userId: string) => Promise<unknown>;
  readonly getAppId: () => Promise<string>;
  readonly getRecentDial: () => Promise<unknown>;
  /** Whether the app is exempt from Android's battery optimisation. */
  readonly isIgnoringAndroidOpts: () => Promise<boolean>;
  readonly requestIgnoreAndroidOpts: () => unknown;
  readonly readSimNumber: () => Promise<string | null>;
}

/**
 * Used if the native module is missing. Push notifications, redialling from the phone's call list and reading the SIM
 * card's number then do not work.
 */
const makeFallback = (): RNStateManagerModule => {
  const appId = randomBytes(16);
  let ignoring = false;
  return {
    login: async () => {},
    logout: async () => {},
    getAppId: async () => appId,
    getRecentDial: () => new Promise(() => {}),
    isIgnoringAndroidOpts: async () => ignoring,
    requestIgnoreAndroidOpts: () => {
      ignoring = true;
    },
    readSimNumber: async () => null,
  };
};
const state = nativeModule<RNStateManagerModule>('RNStateManagerModule') ?? makeFallback();

export const login = (customerId: string, userId: string, loginName: string): Effect.Effect<void, Error> =>
  attempt(async () => {
    await state.login(customerId, userId, loginName);
  });
export const logout = (customerId: string, userId: string): Effect.Effect<void, Error> =>
  attempt(async () => {
    await state.logout(customerId, userId);
  });
/** The id of this device for push notifications. */
export const getAppId = attempt(() => state.getAppId());
/** Waits until the user redials from the phone's call list, and returns that call as parsed JSON. */
export const getRecentDial = attempt(() => state.getRecentDial());
export const isIgnoringAndroidOpts = attempt(() => state.isIgnoringAndroidOpts());
export const requestIgnoreAndroidOpts: Effect.Effect<void, Error> = attempt(() => {
  state.requestIgnoreAndroidOpts();
});
export const readSimNumber = attempt(async () => (await state.readSimNumber()) || undefined);
