import { instant, map, nullable, optional, set, type Type, taggedUnion, tuple } from '../../core/Codec';
import { SkillId, UserId } from '../shared/Ids';

/** Pushed when users become idle or busy: the skills that they are busy with, and when they began to wrap up. */
export const UserIdleNotification = taggedUnion('UserIdleNotification', {
  UserIdle: { userId: UserId, busyWith: optional(set(SkillId)), inWrap: optional(instant) },
  UserIdleState: { users: map(UserId, tuple(set(SkillId), nullable(instant))) },
});
export type UserIdleNotification = Type<typeof UserIdleNotification>;
