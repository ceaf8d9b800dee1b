import type { Id } from '../core/Id';
import { makeSourceRef, type SourceRef } from '../core/SourceRef';
import { Clock, Effect } from '../effect';
import type { WebRTCMediaSource } from '../messages/call/WebRTCMediaSource';
import type { CxId, UserId } from '../messages/shared/Ids';
import { defaultLanguage, type Language } from '../messages/shared/Language';
import { defaultRegionCode, type RegionCode } from '../messages/shared/RegionCode';
import { getIdForTimestamp } from '../platform/IdSource';

/** Facts about the signed-in user that several services need. They read the current value and never subscribe. */
export interface LoggedUser {
  readonly user?: UserId;
  readonly language: Language;
  /** The country assumed for phone numbers without a country code. */
  readonly regionCode: RegionCode;
  /** The address at which the service reaches this phone for calls. */
  readonly appId?: WebRTCMediaSource;
  readonly connectionId?: CxId;
  /**
   * Whether the user prefers the phone's own dialler. Ignored except on Android, since no other platform lets apps use
   * it.
   */
  readonly gsmMode: boolean;
  /** How far the server's clock is ahead of this device's, in milliseconds. */
  readonly serverClockAheadMs?: number;
}

export const serverNow = (loggedUser: LoggedUserRef) =>
  Effect.map(
    Effect.all([loggedUser.get, Clock.currentTimeMillis]),
    ([{ serverClockAheadMs = 0 }, now]) => now + serverClockAheadMs,
  );
/** Creates an id with the server's time, so that its timestamp is comparable with those of other ids. */
export const nextId = (loggedUser: LoggedUserRef) =>
  Effect.map(Effect.flatMap(serverNow(loggedUser), getIdForTimestamp), (id) => id as Id);

const noUser: LoggedUser = { language: defaultLanguage, regionCode: defaultRegionCode, gsmMode: false };
export const makeLoggedUser = () => makeSourceRef(noUser);
/** Clears everything known about the user, before each sign-in and at log-out. */
export const reset = (loggedUser: LoggedUserRef) => loggedUser.set(noUser);
export type LoggedUserRef = SourceRef<LoggedUser>;
