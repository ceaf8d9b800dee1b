import { normaliseForSearch, stripDiacritics } from '../../core/LangUtil';
import { HashMap, Option } from '../../effect';
import type { SkillId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import { fullName } from '../../messages/user/UserInfoSyntax';
import type { UserStateInfo } from '../../services/UserStateInfo';
import { hasLimit } from '../../services/UserStateInfoSyntax';
import type { TeamScreenFilter } from '../../session/TeamScreenFilter';
import { type UserListGroup, userListGroups } from '../../ui/labels/UserListGroup';

/** Works something out once for each object, and forgets it together with the object. */
const once = <K extends object, V>(work: (key: K) => V) => {
  const known = new WeakMap<K, V>();
  return (key: K): V => {
    const value = known.get(key) ?? work(key);
    known.set(key, value);
    return value;
  };
};

const searchable = once((user: UserInfo) => normaliseForSearch(fullName(user)));
const sortKey = once((user: UserInfo) => stripDiacritics(user.lastName.toLowerCase()));
const byLastName = once((users: ReadonlyMap<UserId, UserInfo>) =>
  [...users.values()].sort((a, b) => {
    const [x, y] = [sortKey(a), sortKey(b)];
    return x === y ? 0 : x < y ? -1 : 1;
  }),
);

/** Overridden skills decide alone. Otherwise a user has, at work, only those that the workspace asks for. */
const hasSkill = (skill: SkillId, { skills }: UserInfo, info: UserStateInfo | undefined) =>
  info?.overriddenSkills?.has(skill) ?? (skills.has(skill) && (info?.skills.has(skill) ?? true));

const groupOf = (info: UserStateInfo | undefined): UserListGroup =>
  info ? (hasLimit(info) ? 'Busy' : 'Available') : 'Unavailable';

export interface Colleague {
  readonly user: UserInfo;
  /** Absent while it is unknown where the user is. */
  readonly info?: UserStateInfo;
}
export interface UserGroup {
  readonly group: UserListGroup;
  readonly members: readonly Colleague[];
}

/** The colleagues who pass the filter, by what they are doing and then by last name. Nobody sees themselves. */
export const userGroups = (
  users: ReadonlyMap<UserId, UserInfo>,
  currentUserId: UserId,
  { searchText = '', skillFilter }: TeamScreenFilter,
  states: HashMap.HashMap<UserId, UserStateInfo>,
): readonly UserGroup[] => {
  const searched = normaliseForSearch(searchText);
  const skills = [...skillFilter.value];
  const members: Record<UserListGroup, Colleague[]> = { Available: [], Busy: [], Unavailable: [] };
  for (const user of byLastName(users)) {
    if (user.id === currentUserId || (searched && !searchable(user).includes(searched))) continue;
    const info = Option.getOrUndefined(HashMap.get(states, user.id));
    if (skills.every((skill) => hasSkill(skill, user, info)))
      members[groupOf(info)].push({ user, ...(info && { info }) });
  }
  return userListGroups
    .map((group) => ({ group, members: members[group] }))
    .filter((found) => found.members.length > 0);
};
