import { type Id, timestampMillis } from '../core/Id';
import type { RequestFailure } from '../core/RequestFailure';
import { makeSourceRef, type SourceRef } from '../core/SourceRef';
import { Clock, Effect } from '../effect';
import type { WebRTCMediaSource } from '../messages/call/WebRTCMediaSource';
import type { CxId, UserId } from '../messages/shared/Ids';
import { defaultLanguage, type Language } from '../messages/shared/Language';
import { defaultRegionCode, type RegionCode } from '../messages/shared/RegionCode';
import { getIdForTimestamp } from '../platform/IdSource';

/** Facts about the signed-in user that several services need. Services read the current value and never subscribe. */
export interface LoggedUser {
  readonly user?: UserId;
  readonly language: Language;
  /** The country assumed for phone numbers without a country code. */
  readonly regionCode: RegionCode;
  /** The push address of this phone, to which the service announces calls. */
  readonly appId?: WebRTCMediaSource;
  /** The id of the push connection, if there is one. */
  readonly connectionId?: CxId;
  /** Whether the user prefers the phone's own dialler for calls. The app uses that dialler only on Android. */
  readonly gsmMode: boolean;
  /** How far the server's clock is ahead of this device's, in milliseconds. Unknown until the first push connection. */
  readonly serverClockAheadMs?: number;
}

export const serverNow = (loggedUser: LoggedUserRef) =>
  Effect.map(
    Effect.all([loggedUser.get, Clock.currentTimeMillis]),
    ([{ serverClockAheadMs = 0 }, now]) => now + serverClockAheadMs,
  );
/** Creates an id with a timestamp in server time, so that it can be compared with other ids. */
export const nextId = (loggedUser: LoggedUserRef) =>
  Effect.map(Effect.flatMap(serverNow(loggedUser), getIdForTimestamp), (id) => id as Id);

/** Whether something was created less than a minute ago. The service may need a moment until it can load it. */
export const isJustCreated = (loggedUser: LoggedUserRef, ...ids: readonly Id[]) =>
  Effect.map(serverNow(loggedUser), (now) => ids.some((id) => Math.abs(now - timestampMillis(id)) < 60_000));

const notFoundYet: RequestFailure = { reason: 'Broken', message: 'Not found yet' };
/** Call this with the ids that the service has not found. If one of them is new, fails, so that the caller retries. */
export const failIfNew = (loggedUser: LoggedUserRef, ...missing: readonly Id[]) =>
  Effect.flatMap(isJustCreated(loggedUser, ...missing), (isNew) => (isNew ? Effect.fail(notFoundYet) : Effect.void));

const noUser: LoggedUser = { language: defaultLanguage, regionCode: defaultRegionCode, gsmMode: false };
export const makeLoggedUser = () => makeSourceRef(noUser);
/** Clears everything known about the user, at each sign-in and log-out. */
export const reset = (loggedUser: LoggedUserRef) => loggedUser.set(noUser);
export type LoggedUserRef = SourceRef<LoggedUser>;
