import { change, keep, merge, put } from '../../core/change';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserAuxTeamState } from './UserAuxTeamState';

type Pushed = { readonly user: UserInfo };

/** The profile of the signed-in user. Absent until the server has sent it. */
export const ownProfile = ({ users }: Pick<UserAuxTeamState, 'users'>, userId: UserId): UserInfo | undefined =>
  users.get(userId);

/** Whether somebody may invite and manage users now. */
export const mayManageUsers = (state: Pick<UserAuxTeamState, 'users'>, userId: UserId): boolean => {
  const user = ownProfile(state, userId);
  return user !== undefined && UserInfoSyntax.managesUsers(user);
};

/** Anybody who belongs to the company, also if only their invitation names them. */
export const profileOf = ({ users, invitedUsers }: UserAuxTeamState, userId: UserId): UserInfo | undefined =>
  users.get(userId) ?? invitedUsers.find(([{ id }]) => id === userId)?.[0];

const isActive = ({ deactivated }: UserInfo) => deactivated === undefined;

/** Whoever is not named stays. */
export const activeUsers = (
  state: UserAuxTeamState,
  { users }: { readonly users: ReadonlyMap<UserId, UserInfo> },
): UserAuxTeamState => change(state, { users: keep(merge(state.users, users), isActive), usersLoaded: true });

/** A deactivated user goes. */
export const userInfoUpdate = (state: UserAuxTeamState, { user }: Pushed): UserAuxTeamState =>
  change(state, { users: put(state.users, user.id, isActive(user) ? user : undefined) });

/** Whether the signed-in user calls with the phone's own dialler. */
export const isGsmMode = (state: UserAuxTeamState, userId: UserId): boolean =>
  ownProfile(state, userId)?.calls.mobileGSM?.active === true;
