import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect, HashMap } from '../../effect';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { UserId } from '../../messages/shared/Ids';
import type { QuelvanRole } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { Route } from '../../services/navigation/Route';
import * as UserStateInfoSyntax from '../../services/userState/UserStateInfoSyntax';
import { initialConfigurationState } from '../../session/ConfigurationState';
import type { MainScreenState } from '../../session/MainScreenState';
import { initialUserAuxTeamState } from '../../session/team/UserAuxTeamState';
import { teamScreen } from './TeamScreen';
import { UserListItem } from './UserListItem';

const people = Array.from({ length: 1000 }, (_, i) => ({
  ...UserInfoSyntax.makeInvitedUser(`${i}` as UserId, ''),
  firstName: 'Ann',
  lastName: `Baker ${i + 1000}`,
}));
const me = people[0]!;
const workspace = { id: '', name: '', iconSetId: 1, skills: new Set(), active: true, autoAnswer: false };
const atWork = UserStateInfoSyntax.workspaceInfo(workspace as never, 0, { marked: false });
const meAtWork = () => makeSourceRef(HashMap.make([me.id, atWork] as const));

const { screen: Team } = teamScreen;

/** Shows the team screen with `count` users. The returned `openedRoutes` lists the routes that the screen opened. */
const show = (count: number, role: QuelvanRole, state: Partial<MainScreenState> = {}) => {
  const openedRoutes: unknown[] = [];
  const states = meAtWork();
  const users = people.slice(0, count).map((user) => (user === me ? { ...me, roles: new Set([role]) } : user));
  const session = mountInSession(<Team route={{ __tpe: 'Team' }} />, {
    userId: me.id,
    state: {
      userAuxTeam: {
        ...initialUserAuxTeamState,
        users: new Map(users.map((user) => [user.id, user])),
        usersLoaded: true,
      },
      ...state,
    },
    runtime: {
      userStates: { userStates: states.source },
      navigator: { push: (route: Route) => Effect.sync(() => void openedRoutes.push(route)) },
      addressBook: { contactList: () => Effect.succeed({ setCallableOnly: () => Effect.void }) },
    },
  });
  return { openedRoutes, states, session };
};

const filter = { __tpe: 'SkillSelector', mode: 'TeamFilter' };
const invite = { __tpe: 'InviteUsers' };
const call = { __tpe: 'AddressBook' };
test.each<[string, number, QuelvanRole, readonly unknown[]]>([
  ['a team leader', 3, 'TeamLeader', [filter, invite, call]],
  ['an agent', 3, 'User', [filter, call]],
  ['an administrator without colleagues', 1, 'Administrator', [invite, call]],
  ['an agent without colleagues', 1, 'User', [call]],
])('shows %s only the actions that they can use', async (_, count, role, expected) => {
  const { openedRoutes } = show(count, role);
  const buttons = page.getByRole('toolbar').getByRole('button');
  await expect.element(buttons.first()).toBeVisible();
  for (const button of buttons.all()) await button.click();
  expect(openedRoutes).toEqual(expected);
});

test('shows a loader until the service has sent the users', async () => {
  show(3, 'User', { userAuxTeam: initialUserAuxTeamState });
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  expect(page.getByRole('button').all()).toEqual([]);
});

test('lists colleagues without a state as unavailable', async () => {
  const { states } = show(3, 'User');
  Effect.runSync(states.set(HashMap.empty()));
  await expect.element(page.getByText('UNAVAILABLE', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Ann Baker 1002' })).toBeVisible();
});

test('re-renders only one of 1,000 rows when a colleague changes, and opens a chat when a row is pressed', async () => {
  const draws = vi.spyOn(UserListItem.prototype, 'render');
  const drawn = () => draws.mock.contexts.map((row) => (row as unknown as { props: UserListItem }).props.userId);
  const { openedRoutes, states } = show(1000, 'User');
  await expect.element(page.getByRole('button', { name: 'Ann Baker 1010' })).toBeVisible();
  draws.mockClear();
  Effect.runSync(states.update((all) => HashMap.set(all, people[7]!.id, atWork)));
  await expect.element(page.getByText('AVAILABLE', { exact: true })).toBeVisible();
  // Checks only visible rows, since the list may still be adding others below them.
  const visible = new Set(people.slice(1, 11).map(({ id }) => id));
  expect(new Set(drawn().filter((userId) => visible.has(userId)))).toEqual(new Set([people[7]!.id]));
  draws.mockRestore();

  await page.getByRole('button', { name: 'Ann Baker 1007' }).click();
  expect(openedRoutes).toEqual([{ __tpe: 'UserSingle', userId: people[7]!.id }]);
});

test('shows the active skill filter above the list, and clears it with one press', async () => {
  const [orders, billing] = ['Orders', 'Billing'].map((label) => ({ id: label, label }) as unknown as SkillInfo);
  const { session } = show(3, 'User', {
    configuration: { ...initialConfigurationState, skills: new Map([orders!, billing!].map((one) => [one.id, one])) },
    teamFilter: { searchText: 'baker', searchOpen: true, skillFilter: { value: new Set([orders!.id]) } },
  });
  await expect.element(page.getByRole('button', { name: 'Filter: Orders' })).toBeVisible();
  await page.getByRole('button', { name: 'Orders: Clear filter' }).click();
  await expect.element(page.getByRole('button', { name: 'Ann Baker 1001' })).toBeVisible();
  expect(session.state.now().teamFilter).toMatchObject({ searchText: 'baker', skillFilter: { value: new Set() } });
});
