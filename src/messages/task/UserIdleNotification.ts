import { instant, map, nullable, optional, set, type Type, taggedUnion, tuple } from '../../core/Codec';
import { SkillId, UserId } from '../shared/Ids';

/**
 * Pushed when users become idle or busy. `busyWith` has the skills of a busy user's current work. `inWrap` is when the
 * user began wrap-up, which is the work after a call.
 */
export const UserIdleNotification = taggedUnion('UserIdleNotification', {
  UserIdle: { userId: UserId, busyWith: optional(set(SkillId)), inWrap: optional(instant) },
  UserIdleState: { users: map(UserId, tuple(set(SkillId), nullable(instant))) },
});
export type UserIdleNotification = Type<typeof UserIdleNotification>;
