import { expect, test } from 'vitest';
import type { UserAuxId, UserId, WorkspaceId } from '../shared/Ids';
import type { UserIn } from './UserIn';
import type { UserStateUpdate } from './UserStateUpdate';
import * as UserStateUpdateSyntax from './UserStateUpdateSyntax';

const [eva, jan] = ['eva', 'jan'] as [UserId, UserId];
const workspaceId = 'w' as WorkspaceId;
const open: UserIn = { __tpe: 'Workspace', workspaceId, since: 0, status: { __tpe: 'Open' } };
const suspended: UserIn = { ...open, status: { __tpe: 'Suspended', by: jan, at: 0 } };
const unknown: UserIn = { __tpe: 'Workspace', workspaceId, since: 0 };
const aux: UserIn = { __tpe: 'Aux', auxId: 'a' as UserAuxId, since: 0 };

const none = new Map<never, never>();
const one = (userId: UserId, state?: UserIn): UserStateUpdate => ({
  __tpe: 'UserStateUpdated',
  userId,
  ...(state && { state }),
  auxUsage: none,
  workspaceUsage: none,
});
const all = (...userState: [UserId, UserIn][]): UserStateUpdate => ({
  __tpe: 'ActiveUsers',
  userState: new Map(userState),
  paused: new Map([[eva, 0]]),
  overridden: none,
  auxUsages: none,
  workspaceUsages: none,
});

test.each<[string, UserStateUpdate, ReturnType<typeof UserStateUpdateSyntax.openWorkspaceOf>]>([
  ['an open workspace', one(eva, open), { workspaceId }],
  ['a suspended workspace', one(eva, suspended), {}],
  ['a workspace of unknown status', one(eva, unknown), {}],
  ['an aux state', one(eva, aux), {}],
  ['no state', one(eva), undefined],
  ['the state of someone else', one(jan, open), undefined],
  ['the states of all', all([jan, aux], [eva, open]), { workspaceId }],
  ['the states of all others', all([jan, open]), undefined],
  ['overridden skills', { __tpe: 'UserSkillOverridden', userId: eva }, undefined],
])('returns the open workspace of a user from %s', (_, update, expected) => {
  expect(UserStateUpdateSyntax.openWorkspaceOf(update, eva)).toStrictEqual(expected);
});
