import { compareByText } from '../../core/compareByText';
import { normaliseForSearch, toPlainLowerCase } from '../../core/LangUtil';
import { memoizePerObject } from '../../core/memoizePerObject';
import type { HashMap } from '../../effect';
import type { AvatarId, SkillId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserStateInfo } from '../../services/userState/UserStateInfo';
import * as UserStateInfoSyntax from '../../services/userState/UserStateInfoSyntax';
import type { TeamScreenFilter } from '../../session/team/TeamScreenFilter';
import { type UserListGroup, userListGroups } from '../../ui/labels/UserListGroup';
import type { UserListItem } from './UserListItem';

/** Everything that the team list depends on, except the users' states. */
export interface Team {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly filter: TeamScreenFilter;
  /** The avatars that are stored on the device. */
  readonly localAvatarIds: ReadonlySet<AvatarId>;
  readonly currentUserId: UserId;
  /** The users who are in a call on their mobile phone. */
  readonly offHookUserIds: ReadonlySet<UserId>;
}
type UserStates = HashMap.HashMap<UserId, UserStateInfo>;
/** A row of the team list: the heading of a group, or a colleague in it. */
export type TeamEntry = { readonly group: UserListGroup; readonly count: number } | UserListItem;

const getSearchText = memoizePerObject((user: UserInfo) => normaliseForSearch(UserInfoSyntax.fullName(user)));
const sortKey = memoizePerObject((user: UserInfo) => toPlainLowerCase(user.lastName));
const sortByLastName = memoizePerObject((users: Team['users']) => [...users.values()].sort(compareByText(sortKey)));

/**
 * Whether a user has a skill in their current state. Of the user's own skills, only those that the state uses count: a
 * workspace uses some skills, lunch uses none. Without a state, all of them count. If the user has `overriddenSkills`,
 * only those count, in every state.
 */
const hasSkill = (skill: SkillId, { skills }: UserInfo, info: UserStateInfo | undefined) =>
  info?.overriddenSkills?.has(skill) ?? (skills.has(skill) && (info?.skills.has(skill) ?? true));

const getGroup = (info: UserStateInfo | undefined): UserListGroup =>
  info ? (UserStateInfoSyntax.hasLimit(info) ? 'Busy' : 'Available') : 'Unavailable';

const makeRow = (user: UserInfo, info: UserStateInfo | undefined, team: Team): UserListItem => ({
  userId: user.id,
  firstName: user.firstName,
  lastName: user.lastName,
  ...(info && { stateIconKey: info.iconSetId, stateName: info.name }),
  group: getGroup(info),
  hasLocalAvatar: UserInfoSyntax.hasStoredAvatar(team.localAvatarIds, user),
  offHook: team.offHookUserIds.has(user.id),
});

/** The colleagues who match the search and the filter, grouped by availability and sorted by last name. */
export const teamEntries = (team: Team, states: UserStates): readonly TeamEntry[] => {
  const { searchText = '', skillFilter } = team.filter;
  const normalisedSearchText = normaliseForSearch(searchText);
  const colleagues = sortByLastName(team.users).filter(({ id }) => id !== team.currentUserId);
  const matchesTypedText = (user: UserInfo) => getSearchText(user).includes(normalisedSearchText);
  /** Finds names that contain the typed text. If there are none, finds names that contain its words in any order. */
  const matchesSearch = colleagues.some(matchesTypedText)
    ? matchesTypedText
    : UserInfoSyntax.makeSearchFilter(searchText);
  const skills = [...skillFilter.value];
  const stateByUserId = new Map(states); // faster than the HashMap, which hashes the user id at each lookup
  const found: UserListItem[] = [];
  for (const user of colleagues) {
    if (!matchesSearch(user)) continue;
    const info = stateByUserId.get(user.id);
    if (skills.every((skill) => hasSkill(skill, user, info))) found.push(makeRow(user, info, team));
  }
  return userListGroups.flatMap((group) => {
    const members = found.filter((row) => row.group === group);
    return members.length > 0 ? [{ group, count: members.length }, ...members] : [];
  });
};
