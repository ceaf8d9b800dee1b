import { duration, instant, map, optional, set, type Type, taggedUnion } from '../../core/Codec';
import { SkillId, UserAuxId, UserId, WorkspaceId } from '../shared/Ids';
import { UserIn } from './UserIn';

/** The time that a user has spent in each aux state. */
const auxUsage = map(UserAuxId, duration);
/** The time that a user has spent in each workspace. */
const workspaceUsage = map(WorkspaceId, duration);

/** Push message with the state of one user or of all users. */
export const UserStateUpdate = taggedUnion('UserStateUpdate', {
  UserStateUpdated: {
    userId: UserId,
    state: optional(UserIn),
    pausedSince: optional(instant),
    auxUsage,
    workspaceUsage,
  },
  /** Skills that replace the user's own. If `overridden` is absent, the user's own skills apply again. */
  UserSkillOverridden: { userId: UserId, overridden: optional(set(SkillId)) },
  /** The states of all users. */
  ActiveUsers: {
    userState: map(UserId, UserIn),
    /** When each paused user was paused. */
    paused: map(UserId, instant),
    overridden: map(UserId, set(SkillId)),
    auxUsages: map(UserId, auxUsage),
    workspaceUsages: map(UserId, workspaceUsage),
  },
});
export type UserStateUpdate = Type<typeof UserStateUpdate>;
