import { family, instant, map, optional, orAbsent, set, type Type, tuple } from '../../core/Codec';
import { SkillId, UserId } from '../shared/Ids';

/** Pushed when users become idle or busy: the skills that they are busy with, and when they began to wrap up. */
export const UserIdleNotification = family('UserIdleNotification', {
  UserIdle: { userId: UserId, busyWith: optional(set(SkillId)), inWrap: optional(instant) },
  UserIdleState: { users: map(UserId, tuple(set(SkillId), orAbsent(instant))) },
});
export type UserIdleNotification = Type<typeof UserIdleNotification>;
