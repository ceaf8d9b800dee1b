import { array, family, instant, map, set, type Type, tuple, withDefault } from '../../core/Codec';
import { TeamId, UserId } from '../shared/Ids';
import { WorkspaceConfig } from '../workspace/WorkspaceConfig';
import { WorkspaceCoordinates } from '../workspace/WorkspaceCoordinates';
import { TeamInfo } from './TeamInfo';
import { UserInfo } from './UserInfo';

/** A change of the company's users and teams. */
export const UserAndTeamProfileUpdate = family('UserAndTeamProfileUpdate', {
  TeamInfoUpdate: { team: TeamInfo },
  UserInfoUpdate: { user: UserInfo },
  UserWorkspaceModified: {
    users: set(UserId),
    add: set(WorkspaceCoordinates),
    remove: set(WorkspaceCoordinates),
    workspaceConfigs: set(WorkspaceConfig),
  },
  ActiveTeams: { teams: map(TeamId, TeamInfo) },
  ActiveUsers: { users: map(UserId, UserInfo) },
  /** Who has not joined yet, and when they were invited. */
  InvitedUsers: { invited: withDefault(array(tuple(UserInfo, instant)), []) },
  /** The signed-in user's own profile. */
  UserProfileUpdate: { user: UserInfo },
});
export type UserAndTeamProfileUpdate = Type<typeof UserAndTeamProfileUpdate>;
