import { expect, test } from 'vitest';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { UserStateInfo } from '../../services/userState/UserStateInfo';
import { listFreeColleagues } from './transferTargets';

const [atWork, marked, lunch] = [
  { __tpe: 'WorkspaceStateInfo', marked: false },
  { __tpe: 'WorkspaceStateInfo', marked: true },
  { __tpe: 'AuxStateInfo', marked: false, aux: { limit: 30 } },
] as unknown as [UserStateInfo, UserStateInfo, UserStateInfo];

const people: readonly (readonly [firstName: string, lastName: string, state?: UserStateInfo])[] = [
  ['Ann', 'Baker', atWork],
  ['Šimon', 'Dvořák', lunch],
  ['Petr', 'Novák', atWork],
  ['Šárka', 'Malá', atWork],
  ['Karel', 'Havel'],
  ['Jana', 'Černá', atWork],
  ['Emil', 'Beneš', marked],
  ['Ivo', 'Adamec', lunch],
];
const idOf = (lastName: string) => lastName as UserId;
const team = {
  users: new Map(
    people.map(([firstName, lastName]) => [idOf(lastName), { id: idOf(lastName), firstName, lastName } as UserInfo]),
  ),
  currentUserId: idOf('Baker'),
  localAvatarIds: new Set<AvatarId>(),
  offHookUserIds: new Set([idOf('Černá')]),
};
const states = [
  ...people.flatMap(([, lastName, state]) => (state ? [[idOf(lastName), state] as const] : [])),
  [idOf('somebody who has left'), atWork] as const,
];

test.each([
  [undefined, ['Malá', 'Novák', 'Adamec', 'Dvořák']],
  ['SIMON  dvor', ['Dvořák']],
  ['šar', ['Malá']],
  ['petr mala', []],
  ['trno', []],
])('offers only colleagues who can take a call and match the search text %j', (searchText, found) => {
  expect(
    listFreeColleagues(team, states, searchText).map(({ party }) => 'lastName' in party && party.lastName),
  ).toEqual(found);
});
