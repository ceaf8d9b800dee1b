import { change, keep, merge, put } from '../../core/change';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserAuxTeamState } from './UserAuxTeamState';

type Pushed = { readonly user: UserInfo };

/** The profile of the signed-in user, or undefined until the server has sent it. */
export const ownProfile = ({ users }: Pick<UserAuxTeamState, 'users'>, userId: UserId): UserInfo | undefined =>
  users.get(userId);

/** Whether the user is currently allowed to invite and manage users. */
export const mayManageUsers = (state: Pick<UserAuxTeamState, 'users'>, userId: UserId): boolean => {
  const user = ownProfile(state, userId);
  return user !== undefined && UserInfoSyntax.managesUsers(user);
};

/** The profile of any user of the company, including invited users who have not joined yet. */
export const profileOf = ({ users, invitedUsers }: UserAuxTeamState, userId: UserId): UserInfo | undefined =>
  users.get(userId) ?? invitedUsers.find(([{ id }]) => id === userId)?.[0];

const isActive = ({ deactivated }: UserInfo) => deactivated === undefined;

/** Merges the users sent by the server. Known users who are missing from `users` stay. */
export const activeUsers = (
  state: UserAuxTeamState,
  { users }: { readonly users: ReadonlyMap<UserId, UserInfo> },
): UserAuxTeamState => change(state, { users: keep(merge(state.users, users), isActive), usersLoaded: true });

/** Stores the changed profile of a user, or removes a user who was deactivated. */
export const userInfoUpdate = (state: UserAuxTeamState, { user }: Pushed): UserAuxTeamState =>
  change(state, { users: put(state.users, user.id, isActive(user) ? user : undefined) });

/** Whether the user makes calls with the phone's own dialler. */
export const isGsmMode = (state: UserAuxTeamState, userId: UserId): boolean =>
  ownProfile(state, userId)?.calls.mobileGSM?.active === true;
