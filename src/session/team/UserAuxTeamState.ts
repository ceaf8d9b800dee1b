import type { AvatarId, CxId, TeamId, UserId } from '../../messages/shared/Ids';
import type { TeamInfo } from '../../messages/user/TeamInfo';
import type { UserInfo } from '../../messages/user/UserInfo';

export interface UserAuxTeamState {
  /** The signed-in user and the colleagues. */
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly teams: ReadonlyMap<TeamId, TeamInfo>;
  /** The pictures that lie on this phone. */
  readonly downloadedAvatars: ReadonlySet<AvatarId>;
  /** Who is in a call on their mobile phone. */
  readonly mobileOffHook: ReadonlySet<UserId>;
  readonly usersLoaded: boolean;
  /** The connection that has told of all users. What came before it may be old. */
  readonly toldBy?: CxId;
  /** Who has not joined yet, and when they were invited. */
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
