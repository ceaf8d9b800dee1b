import { array, instant, map, set, type Type, taggedUnion, tuple, withDefault } from '../../core/Codec';
import { TeamId, UserId } from '../shared/Ids';
import { WorkspaceConfig } from '../workspace/WorkspaceConfig';
import { WorkspaceCoordinates } from '../workspace/WorkspaceCoordinates';
import { TeamInfo } from './TeamInfo';
import { UserInfo } from './UserInfo';

/** Pushed when the app connects, and when users or teams of the company change. */
export const UserAndTeamProfileUpdate = taggedUnion('UserAndTeamProfileUpdate', {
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
  /** The invited users who have not joined yet, with the time of the invitation. */
  InvitedUsers: { invited: withDefault(array(tuple(UserInfo, instant)), []) },
  /** The profile of the signed-in user. */
  UserProfileUpdate: { user: UserInfo },
});
export type UserAndTeamProfileUpdate = Type<typeof UserAndTeamProfileUpdate>;
