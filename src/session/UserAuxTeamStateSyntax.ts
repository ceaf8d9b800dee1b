import { change, keep, put, without } from '../core/change';
import type { UserId } from '../messages/shared/Ids';
import type { UserInfo } from '../messages/user/UserInfo';
import type { UserAuxTeamState } from './UserAuxTeamState';

type Pushed = { readonly user: UserInfo };

export const userProfileUpdate = (state: UserAuxTeamState, { user }: Pushed): UserAuxTeamState =>
  change(state, { currentUser: user, users: put(state.users, user.id, user) });

const isActive = ({ deactivated }: UserInfo) => deactivated === undefined;

/** Whoever is not named stays. */
export const activeUsers = (
  state: UserAuxTeamState,
  { users }: { readonly users: ReadonlyMap<UserId, UserInfo> },
): UserAuxTeamState => change(state, { users: keep(new Map([...state.users, ...users]), isActive), usersLoaded: true });

/** A deactivated user goes. */
export const userInfoUpdate = (state: UserAuxTeamState, { user }: Pushed): UserAuxTeamState =>
  change(state, { users: isActive(user) ? put(state.users, user.id, user) : without(state.users, user.id) });

/** Whether the user's present picture can be shown. */
export const hasAvatar = (state: UserAuxTeamState, { avatar }: UserInfo): boolean =>
  avatar !== undefined && state.downloadedAvatars.has(avatar);

/** Whether the signed-in user calls with the phone's own dialler. */
export const isGsmMode = ({ currentUser }: UserAuxTeamState): boolean => currentUser?.calls.mobileGSM?.active === true;
