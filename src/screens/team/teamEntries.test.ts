import { expect, test } from 'vitest';
import { isDeepEqual } from '../../core/isDeepEqual';
import { HashMap } from '../../effect';
import type { AvatarId, SkillId, UserAuxId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserStateInfo } from '../../services/userState/UserStateInfo';
import * as UserStateInfoSyntax from '../../services/userState/UserStateInfoSyntax';
import { initialTeamScreenFilter } from '../../session/team/TeamScreenFilter';
import { type Team, teamEntries } from './teamEntries';

const skillSet = (...skills: readonly string[]) => new Set(skills as readonly SkillId[]);
const person = (name: string, ...skills: readonly string[]) => {
  const [firstName = '', lastName = ''] = name.split(' ');
  return { ...UserInfoSyntax.makeInvitedUser(name as UserId, ''), firstName, lastName, skills: skillSet(...skills) };
};
const people = [
  person('Me Myself', 'sales', 'billing'),
  person('Eva Šimková', 'sales', 'billing'),
  person('Ann simkova', 'billing'),
  person('Jan Čermák', 'sales'),
  person('Bob Dean', 'sales', 'billing'),
  person('Zoe Adams', 'sales'),
];

const common = { hardLimit: false, active: true, iconSetId: 4, label: '' };
const aux = (limits: { readonly limit?: number; readonly leaveLimit?: number }, skills?: ReadonlySet<SkillId>) =>
  UserStateInfoSyntax.auxInfo({ ...common, ...limits, id: 'aux' as UserAuxId }, 0, {
    marked: false,
    ...(skills && { overriddenSkills: skills }),
  });
const atWork = UserStateInfoSyntax.workspaceInfo(
  { id: 'care' as WorkspaceId, name: '', iconSetId: 2, skills: skillSet('sales'), active: true, autoAnswer: false },
  0,
  { marked: false },
);
const states = HashMap.make<[UserId, UserStateInfo][]>(
  ['Me Myself' as UserId, atWork],
  ['Eva Šimková' as UserId, atWork],
  ['Ann simkova' as UserId, aux({})],
  ['Jan Čermák' as UserId, aux({ limit: 5 }, skillSet('billing'))],
  ['Bob Dean' as UserId, aux({ leaveLimit: 5 })],
);
const team: Team = {
  users: new Map(people.map((one) => [one.id, one])),
  currentUserId: 'Me Myself' as UserId,
  filter: initialTeamScreenFilter,
  localAvatarIds: new Set(),
  offHookUserIds: new Set(),
};
const listEntries = (filter: Partial<Team['filter']> = {}, known = states) =>
  teamEntries({ ...team, filter: { ...team.filter, ...filter } }, known).map((entry) =>
    'userId' in entry ? entry.userId : `${entry.group} ${entry.count}`,
  );
const withSkills = (...skills: readonly string[]) => ({ skillFilter: { value: skillSet(...skills) } });

test.each<[string, readonly string[], Partial<Team['filter']>?, typeof states?]>([
  [
    'groups, each sorted by last name regardless of accents and case',
    ['Available 2', 'Eva Šimková', 'Ann simkova', 'Busy 2', 'Jan Čermák', 'Bob Dean', 'Unavailable 1', 'Zoe Adams'],
  ],
  [
    'names that match regardless of accents and spaces',
    ['Available 2', 'Eva Šimková', 'Ann simkova'],
    { searchText: 'Sim ko' },
  ],
  ['only names that contain the typed letters in a row, if any', ['Busy 1', 'Jan Čermák'], { searchText: 'a k' }],
  ['a colleague found by last name and first name', ['Available 1', 'Eva Šimková'], { searchText: 'šimková eva ' }],
  ['a match that spans first and last name', ['Available 1', 'Ann simkova'], { searchText: 'nnš' }],
  ["nobody for the signed-in user's own name", [], { searchText: 'myself' }],
  [
    'colleagues who have the skill in their current state',
    ['Available 1', 'Eva Šimková', 'Unavailable 1', 'Zoe Adams'],
    withSkills('sales'),
  ],
  ['colleagues by their overridden skills instead of their own', ['Busy 1', 'Jan Čermák'], withSkills('billing')],
  ['only colleagues who have every chosen skill', [], withSkills('sales', 'billing')],
  [
    'colleagues by their own skills while all states are unknown',
    ['Unavailable 2', 'Bob Dean', 'Eva Šimková'],
    withSkills('sales', 'billing'),
    HashMap.empty(),
  ],
])('lists %s', (_, expected, filter, known) => {
  expect(listEntries(filter, known)).toEqual(expected);
});

test('changes only the rows of the affected colleagues', () => {
  let before = teamEntries(team, states);
  const changed = (now: Team, known: typeof states) => {
    const entries = teamEntries(now, known);
    const rows = entries.filter((entry) => 'userId' in entry && !before.some((old) => isDeepEqual(old, entry)));
    before = entries;
    return rows;
  };
  expect(changed({ ...team }, states)).toEqual([]);

  const moved = HashMap.set(states, 'Zoe Adams' as UserId, atWork);
  expect(changed(team, moved)).toMatchObject([{ userId: 'Zoe Adams', group: 'Available', stateIconKey: 2 }]);

  const calling = { ...team, offHookUserIds: new Set(['Bob Dean' as UserId]) };
  expect(changed(calling, moved)).toMatchObject([{ userId: 'Bob Dean', offHook: true }]);

  const pictured = { ...person('Eva Šimková'), avatar: 'picture' as AvatarId };
  const users = new Map(team.users).set(pictured.id, pictured);
  const localAvatarIds = new Set([pictured.avatar]);
  expect(changed({ ...calling, users, localAvatarIds }, moved)).toMatchObject([
    { userId: 'Eva Šimková', hasLocalAvatar: true },
  ]);
});
