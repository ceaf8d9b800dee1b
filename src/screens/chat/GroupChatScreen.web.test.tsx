import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { Effect } from '../../effect';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import { initialMessagingState } from '../../session/chat/MessagingState';
import { initialUserAuxTeamState } from '../../session/team/UserAuxTeamState';
import { groupChatScreen } from './GroupChatScreen';
import { messagingTab } from './MessagingTab';

const { screen: Groups } = groupChatScreen;
const roomId = '11111111-1111-11e0-8000-000000000001' as RoomGroupId;
const info = { room: roomId, label: 'Customer care', moderator: false, owner: false };
const messaging = { ...initialMessagingState, rooms: new Map([[roomId, info]]) };

test('opens the chat of a pressed room, and explains an empty list', async () => {
  const push = vi.fn(() => Effect.void);
  mountInSession(<Groups route={{ __tpe: 'Groups' }} />, { state: { messaging }, runtime: { navigator: { push } } });
  await expect.element(page.getByRole('heading', { name: 'Today' })).toBeVisible();
  await page.getByRole('button', { name: 'Customer care' }).click();
  expect(push).toHaveBeenCalledExactlyOnceWith({ __tpe: 'GroupSingle', roomId });
  mountInSession(<Groups route={{ __tpe: 'Groups' }} />);
  await expect.element(page.getByText('You are not in any groups yet.')).toBeVisible();
});

test('shows the name of a room and how many of its members are still in the company', async () => {
  const header = messagingTab.header({ __tpe: 'GroupSingle', roomId }, null as never);
  const [eva, gone] = ['eva', 'gone'] as [UserId, UserId];
  const userAuxTeam = { ...initialUserAuxTeamState, users: new Map([[eva, {} as UserInfo]]) };
  const { state } = mountInSession(header as ReactElement, {
    state: { messaging, userAuxTeam },
    runtime: { navigator: { openDrawer: () => Effect.void } },
  });
  const named = (name: string) => expect.element(page.getByRole('heading', { name, exact: true })).toBeVisible();
  await named('Customer care (0)');
  const roomMembers = new Map([[roomId, new Set([eva, gone])]]);
  Effect.runSync(state.part('messaging').update((chats) => ({ ...chats, roomMembers })));
  await named('Customer care (1)');
});
