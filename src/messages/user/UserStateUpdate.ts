import { duration, family, instant, map, optional, set, type Type } from '../../core/Codec';
import { SkillId, UserAuxId, UserId, WorkspaceId } from '../shared/Ids';
import { UserIn } from './UserIn';

/** The time spent in each. */
const auxUsage = map(UserAuxId, duration);
const workspaceUsage = map(WorkspaceId, duration);

/** What users are doing. */
export const UserStateUpdate = family('UserStateUpdate', {
  UserStateUpdated: {
    userId: UserId,
    state: optional(UserIn),
    pausedSince: optional(instant),
    auxUsage,
    workspaceUsage,
  },
  /** The skills that count for a user in place of their own; without them, their own count again. */
  UserSkillOverridden: { userId: UserId, overridden: optional(set(SkillId)) },
  /** All users at once. */
  ActiveUsers: {
    userState: map(UserId, UserIn),
    /** Since when. */
    paused: map(UserId, instant),
    overridden: map(UserId, set(SkillId)),
    auxUsages: map(UserId, auxUsage),
    workspaceUsages: map(UserId, workspaceUsage),
  },
});
export type UserStateUpdate = Type<typeof UserStateUpdate>;
