import type { AvatarId, TeamId, UserId } from '../../messages/shared/Ids';
import type { TeamInfo } from '../../messages/user/TeamInfo';
import type { UserInfo } from '../../messages/user/UserInfo';

export interface UserAuxTeamState {
  /** The signed-in user and all colleagues. */
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly teams: ReadonlyMap<TeamId, TeamInfo>;
  /** The avatars stored on the device. */
  readonly downloadedAvatars: ReadonlySet<AvatarId>;
  /** Users who are in a call on their mobile phone. */
  readonly mobileOffHook: ReadonlySet<UserId>;
  readonly usersLoaded: boolean;
  /** Users who were invited but have not joined yet, with the time of the invitation. */
  readonly invitedUsers: readonly (readonly [UserInfo, number])[];
}
export const initialUserAuxTeamState: UserAuxTeamState = {
  users: new Map(),
  teams: new Map(),
  downloadedAvatars: new Set(),
  mobileOffHook: new Set(),
  usersLoaded: false,
  invitedUsers: [],
};
