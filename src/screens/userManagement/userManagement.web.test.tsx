import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { mountInSession } from '../../../test/inSession';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { openSession } from '../../session/Session';
import { initialUserAuxTeamState } from '../../session/team/UserAuxTeamState';
import { userEditScreen } from './UserEditScreen';

silenceConsole();

const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).last().click();
const field = (name: string | RegExp) => page.getByRole('textbox', { name }).last();

/** Shows the user management to Ann, a team leader. Tomáš, an administrator, is signed in too. */
const setUp = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, tomas] = [await signInUser('ann', server), await signInUser('tomas', server)];
  const session = await Effect.runPromise(openSession(tomas.runtime, tomas.user));
  showMainScreen(ann);
  await press('Menu');
  await press('User management');
  const end = Effect.andThen(
    session.end,
    Effect.promise(() => server.kill()),
  );
  return { server, ann, tomas, session, end: () => Effect.runPromise(end) };
};

test('keeps the address of an existing user in the form and says why, but invites the other person', async () => {
  const { server, end } = await setUp();
  await press('Invite users');
  await expect.element(button('Send invitations')).toBeDisabled();
  await field('Email').click();
  await userEvent.keyboard('petr{Enter}@example.com{Enter}maria@example.com');
  await press('Send invitations');
  await expect.element(page.getByText('This person already has an account or an invitation.')).toBeVisible();
  await expect.element(button(/^Invitations sent: 1/)).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: /^Email: This person/ })).toHaveValue('petr@example.com');
  await server.simulateFault({ path: '/user$', fault: 'held' });
  await press('Send invitations');
  await expect.element(button(/^Invitations sent/)).not.toBeInTheDocument();
  await expect.element(button('Send invitations')).toHaveAttribute('aria-busy', 'true');
  await server.release();

  await expect.element(button('Send invitations')).toHaveAttribute('aria-busy', 'false');
  await press('Back');
  await press('Discard');
  await press(/maria@example.com Invited/);
  await press('Cancel invite');
  await expect.element(button(/maria@example.com/)).not.toBeInTheDocument();
  await press('Invite users');
  await expect.element(field('Email')).toHaveValue('');
  await end();
});

test('shows a colleague their new last name, and keeps the first name that they changed in the meantime', async () => {
  const { tomas, session, end } = await setUp();
  const profile = () => session.state.now().userAuxTeam.users.get(tomas.user.userId)!;
  await press('Tomáš Král');
  await expect.element(button('Save changes')).toBeDisabled();
  await field('Last name').fill(' Novák ');
  await Effect.runPromise(session.changeProfile(tomas.user.userId, (user) => ({ ...user, firstName: 'Tom' })));
  await expect.element(page.getByRole('heading', { name: 'Edit: Tom Král' })).toBeVisible();
  await press('Save changes');
  await expect.element(button('Tom Novák')).toBeVisible();
  await expect.poll(profile).toMatchObject({ firstName: 'Tom', lastName: 'Novák' });
  await end();
});

test('closes the form without asking while a name is being saved, and keeps the typed name if that fails', async () => {
  const { server, end } = await setUp();
  const saveAndLeave = async () => {
    await press('Save changes');
    await press('Back');
    await expect.element(button('Save changes')).not.toBeInTheDocument();
  };
  await press('Tomáš Král');
  await field('Last name').fill('Novák');
  await server.simulateFault({ path: '/user$', fault: 'held' });
  await saveAndLeave();
  await server.release();
  await expect.element(button(/^The changes were saved/)).toBeVisible();

  await press('Tomáš Novák');
  await field('Last name').fill('Dvořák');
  await server.expireTokens();
  await server.simulateFault({ path: '/auth/1', fault: 'held' });
  await saveAndLeave();
  await server.simulateFault({ path: '/user$', fault: { status: 403 } });
  await server.release();
  await press(/^The changes were not saved.*Open$/);
  await expect.element(field('Last name')).toHaveValue('Dvořák');
  await end();
});

test('keeps the form open when the user types more while it is being saved', async () => {
  const { server, end } = await setUp();
  await press('Tomáš Král');
  await field('Last name').fill('Novák');
  await server.simulateFault({ path: '/user$', fault: 'held' });
  await press('Save changes');
  await field('First name').fill('Tom');
  await press('Back');
  await press('Keep editing');
  await server.release();
  await expect.element(page.getByRole('heading', { name: 'Edit: Tomáš Novák' })).toBeVisible();
  await expect.element(button('Save changes')).toBeEnabled();
  await expect.element(field('First name')).toHaveValue('Tom');
  await press('Save changes');
  await expect.element(button('Tom Novák')).toBeVisible();
  await end();
});

test('hides the list of users from someone who loses the right to manage users', async () => {
  const { ann, session, end } = await setUp();
  await expect.element(button('Tomáš Král')).toBeVisible();
  await Effect.runPromise(session.changeProfile(ann.user.userId, (user) => ({ ...user, roles: new Set(['User']) })));
  await expect.element(page.getByText('You do not have permission.')).toBeVisible();
  await expect.element(button('Tomáš Král')).not.toBeInTheDocument();
  await end();
});

test('cancels an invitation even if the invited person is missing from the list of users', async () => {
  const [me, grace] = ['me', 'grace'].map((id) =>
    UserInfoSyntax.makeInvitedUser(id as UserId, `${id}@example.com`),
  ) as [UserInfo, UserInfo];
  const asked: unknown[] = [];
  const note = (what: unknown) => Effect.sync(() => asked.push(what));
  const { screen: Screen, prepare } = userEditScreen;
  const route = { __tpe: 'UserEdit', userId: grace.id } as const;
  const session = mountInSession(<Screen route={route} />, {
    state: {
      userAuxTeam: {
        ...initialUserAuxTeamState,
        users: new Map([[me.id, { ...me, roles: new Set(['TeamLeader']) }]]),
        invitedUsers: [[grace, 0]],
      },
    },
    runtime: { routing: { user: { cancelInvite: note } }, navigator: { close: () => note('closed') } },
  });
  await Effect.runPromise(prepare!(route, session));
  await press('Cancel invite');
  await expect.poll(() => asked).toEqual([grace.id, 'closed']);
});
