import { byText } from '../../core/byText';
import { normaliseForSearch, plainText } from '../../core/LangUtil';
import { onceForEach } from '../../core/onceForEach';
import type { HashMap } from '../../effect';
import type { AvatarId, SkillId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserStateInfo } from '../../services/userState/UserStateInfo';
import * as UserStateInfoSyntax from '../../services/userState/UserStateInfoSyntax';
import type { TeamScreenFilter } from '../../session/team/TeamScreenFilter';
import { type UserListGroup, userListGroups } from '../../ui/labels/UserListGroup';
import type { UserListItem } from './UserListItem';

/** The users of the company, with all that the team list needs to filter and show them. */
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

const searchable = onceForEach((user: UserInfo) => normaliseForSearch(UserInfoSyntax.fullName(user)));
const sortKey = onceForEach((user: UserInfo) => plainText(user.lastName));
const byLastName = onceForEach((users: Team['users']) => [...users.values()].sort(byText(sortKey)));

/**
 * Whether a user has a skill now. Overridden skills replace all others. Otherwise the user's own skills count, but in a
 * workspace only those that it uses, and in other states, such as lunch, none.
 */
const hasSkill = (skill: SkillId, { skills }: UserInfo, info: UserStateInfo | undefined) =>
  info?.overriddenSkills?.has(skill) ?? (skills.has(skill) && (info?.skills.has(skill) ?? true));

const groupOf = (info: UserStateInfo | undefined): UserListGroup =>
  info ? (UserStateInfoSyntax.hasLimit(info) ? 'Busy' : 'Available') : 'Unavailable';

const rowOf = (user: UserInfo, info: UserStateInfo | undefined, team: Team): UserListItem => ({
  userId: user.id,
  firstName: user.firstName,
  lastName: user.lastName,
  ...(info && { stateIconKey: info.iconSetId, stateName: info.name }),
  group: groupOf(info),
  hasLocalAvatar: UserInfoSyntax.hasAvatarIn(team.localAvatarIds, user),
  offHook: team.offHookUserIds.has(user.id),
});

/** The colleagues who match the search and the filter, grouped by availability and sorted by last name. */
export const teamEntries = (team: Team, states: UserStates): readonly TeamEntry[] => {
  const { searchText = '', skillFilter } = team.filter;
  const searched = normaliseForSearch(searchText);
  const colleagues = byLastName(team.users).filter(({ id }) => id !== team.currentUserId);
  const hasText = (user: UserInfo) => searchable(user).includes(searched);
  /** The search matches the text as it was typed. If that finds nobody, it matches the words in any order. */
  const isFound = colleagues.some(hasText) ? hasText : UserInfoSyntax.isFoundBy(searchText);
  const skills = [...skillFilter.value];
  const infos = new Map(states); // a plain Map: lookups in a HashMap would hash every user id on each push
  const found: UserListItem[] = [];
  for (const user of colleagues) {
    if (!isFound(user)) continue;
    const info = infos.get(user.id);
    if (skills.every((skill) => hasSkill(skill, user, info))) found.push(rowOf(user, info, team));
  }
  return userListGroups.flatMap((group) => {
    const members = found.filter((row) => row.group === group);
    return members.length > 0 ? [{ group, count: members.length }, ...members] : [];
  });
};
