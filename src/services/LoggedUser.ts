import { Clock, Effect, Ref } from '../effect';
import type { WebRTCMediaSource } from '../messages/call/WebRTCMediaSource';
import type { CxId, UserId } from '../messages/shared/Ids';
import { defaultLanguage, type Language } from '../messages/shared/Language';
import { defaultRegionCode, type RegionCode } from '../messages/shared/RegionCode';

/** What several services need to know of the signed-in user. Nobody is told of changes: they read it when they need it. */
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

/** A moment by this phone's clock, in the server's time. */
export const serverTime = ({ clockDifference = 0 }: LoggedUser, local: number) => local + clockDifference;
export const serverNow = (holder: LoggedUserRef) =>
  Effect.map(Effect.all([Ref.get(holder), Clock.currentTimeMillis]), ([user, now]) => serverTime(user, now));

const nobody: LoggedUser = { language: defaultLanguage, regionCode: defaultRegionCode, gsmMode: false };
export const makeLoggedUser = () => Ref.makeUnsafe(nobody);
/** For the moment at which somebody else signs in. */
export const reset = (holder: LoggedUserRef) => Ref.set(holder, nobody);
export type LoggedUserRef = Ref.Ref<LoggedUser>;
