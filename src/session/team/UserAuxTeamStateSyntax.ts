import { change, filterEntries, mergeMaps, withEntry } from '../../core/change';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserAuxTeamState } from './UserAuxTeamState';

type Pushed = { readonly user: UserInfo };

/** The profile of the signed-in user, or undefined until the server has sent it. */
export const ownProfile = ({ users }: Pick<UserAuxTeamState, 'users'>, userId: UserId): UserInfo | undefined =>
  users.get(userId);

/** Whether the user is currently allowed to invite and manage users. */
export const canManageUsers = (state: Pick<UserAuxTeamState, 'users'>, userId: UserId): boolean => {
  const user = ownProfile(state, userId);
  return user !== undefined && UserInfoSyntax.canManageUsers(user);
};

/** The profile of any user of the company, including invited users who have not joined yet. */
export const findProfile = ({ users, invitedUsers }: UserAuxTeamState, userId: UserId): UserInfo | undefined =>
  users.get(userId) ?? invitedUsers.find(([{ id }]) => id === userId)?.[0];

const isActive = ({ deactivated }: UserInfo) => deactivated === undefined;

/** Merges the users sent by the server. Known users who are missing from `users` stay. */
export const mergeActiveUsers = (
  state: UserAuxTeamState,
  { users }: { readonly users: ReadonlyMap<UserId, UserInfo> },
): UserAuxTeamState =>
  change(state, {
    users: filterEntries(mergeMaps(state.users, users), isActive),
    usersLoaded: true,
  });

/** Stores the changed profile of a user, or removes a user who was deactivated. */
export const updateUser = (state: UserAuxTeamState, { user }: Pushed): UserAuxTeamState =>
  change(state, { users: withEntry(state.users, user.id, isActive(user) ? user : undefined) });

/** Whether the user prefers the phone's own dialler for calls. */
export const isGsmMode = (state: UserAuxTeamState, userId: UserId): boolean =>
  ownProfile(state, userId)?.calls.mobileGSM?.active === true;
