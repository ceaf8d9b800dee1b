import { plainText, searchWords } from '../../core/LangUtil';
import { onceForEach } from '../../core/onceForEach';
import type { AvatarId, UserId, UserName } from '../shared/Ids';
import { UserInfo } from './UserInfo';

export const fullName = ({ firstName, lastName }: UserInfo): string => `${firstName} ${lastName}`;

const plainNames = onceForEach(({ firstName, lastName }: UserInfo) => [firstName, lastName].map(plainText));

/** Whom a search finds: each word must be in one of the names. */
export const isFoundBy = (searchText = '') => {
  const words = searchWords(searchText);
  return (user: UserInfo): boolean => words.every((word) => plainNames(user).some((name) => name.includes(word)));
};

/** Whether the user's present picture is among those that lie on this phone. */
export const hasAvatarIn = (stored: ReadonlySet<AvatarId>, { avatar }: UserInfo): boolean =>
  avatar !== undefined && stored.has(avatar);

/** Whether somebody may invite and manage users. */
export const managesUsers = ({ roles }: UserInfo): boolean => roles.has('TeamLeader') || roles.has('Administrator');

const { recordCalls, ringTones, calls, featurePermissions, workspaces, querySettings, statistics } = UserInfo.fields;

/** The profile of someone who is invited by e-mail. The address stands for the name until they join. */
export const invited = (id: UserId, address: string): UserInfo => ({
  id,
  userName: address as UserName,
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
