import type { Id } from '../core/Id';
import { makeSourceRef, type SourceRef } from '../core/SourceRef';
import { Clock, Effect } from '../effect';
import type { WebRTCMediaSource } from '../messages/call/WebRTCMediaSource';
import type { CxId, UserId } from '../messages/shared/Ids';
import { defaultLanguage, type Language } from '../messages/shared/Language';
import { defaultRegionCode, type RegionCode } from '../messages/shared/RegionCode';
import { getIdForTimestamp } from '../platform/IdSource';

/** What several services need to know of the signed-in user. Nobody follows it: they read it when they need it. */
export interface LoggedUser {
  readonly user?: UserId;
  readonly language: Language;
  /** The country of phone numbers that are written without one. */
  readonly regionCode: RegionCode;
  /** Where calls reach this phone. */
  readonly appId?: WebRTCMediaSource;
  readonly connectionId?: CxId;
  /** The user prefers the phone's own dialler. Counts on Android only: elsewhere no app can use it. */
  readonly gsmMode: boolean;
  /** By how much the server's clock is ahead of this phone's, in milliseconds. */
  readonly clockDifference?: number;
}

export const serverNow = (holder: LoggedUserRef) =>
  Effect.map(
    Effect.all([holder.get, Clock.currentTimeMillis]),
    ([{ clockDifference = 0 }, now]) => now + clockDifference,
  );
/** A new id as the server would make it now: its time can be compared with that of other ids. */
export const nextId = (holder: LoggedUserRef) =>
  Effect.map(Effect.flatMap(serverNow(holder), getIdForTimestamp), (id) => id as Id);

const nobody: LoggedUser = { language: defaultLanguage, regionCode: defaultRegionCode, gsmMode: false };
export const makeLoggedUser = () => makeSourceRef(nobody);
/** For the moment at which somebody else signs in. */
export const reset = (holder: LoggedUserRef) => holder.set(nobody);
export type LoggedUserRef = SourceRef<LoggedUser>;
