import { searchWords, toPlainLowerCase } from '../../core/LangUtil';
import { memoizePerObject } from '../../core/memoizePerObject';
import type { AvatarId, UserId, UserName } from '../shared/Ids';
import { UserInfo } from './UserInfo';

export const fullName = ({ firstName, lastName }: UserInfo): string => `${firstName} ${lastName}`;

const plainNames = memoizePerObject(({ firstName, lastName }: UserInfo) => [firstName, lastName].map(toPlainLowerCase));

/** Returns a predicate that finds users by name. Each word of `searchText` must occur in the first or last name. */
export const makeSearchFilter = (searchText = '') => {
  const words = searchWords(searchText);
  return (user: UserInfo): boolean => words.every((word) => plainNames(user).some((name) => name.includes(word)));
};

/** Whether the user's current avatar is one of those stored on the device. */
export const hasStoredAvatar = (stored: ReadonlySet<AvatarId>, { avatar }: UserInfo): boolean =>
  avatar !== undefined && stored.has(avatar);

/** Whether the user may invite and manage other users. */
export const canManageUsers = ({ roles }: UserInfo): boolean => roles.has('TeamLeader') || roles.has('Administrator');

const { recordCalls, ringTones, calls, featurePermissions, workspaces, querySettings, statistics } = UserInfo.fields;

/**
 * Creates the profile of a user who is invited by e-mail. At first, the address serves as the name. The user name is in
 * lower case, because the app signs in that way.
 */
export const makeInvitedUser = (id: UserId, address: string): UserInfo => ({
  id,
  userName: address.toLowerCase() as UserName,
  firstName: '',
  lastName: address,
  memberOf: new Set(),
  skills: new Set(),
  roles: new Set(['User']),
  permissions: new Set(['Communication']),
  recordCalls: recordCalls.otherwise,
  ringTones: ringTones.otherwise,
  calls: calls.otherwise,
  featurePermissions: featurePermissions.otherwise,
  workspaces: workspaces.otherwise,
  querySettings: querySettings.otherwise,
  statistics: statistics.otherwise,
});
