import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { Effect } from '../../effect';
import type { RoomGroupId } from '../../messages/shared/Ids';
import { initialMessagingState } from '../../session/chat/MessagingState';
import { groupChatScreen } from './GroupChatScreen';

const { screen: Groups } = groupChatScreen;
const roomId = '11111111-1111-11e0-8000-000000000001' as RoomGroupId;

test('a press on a room opens its chat; who is in none is told so', async () => {
  const push = vi.fn(() => Effect.void);
  const info = { room: roomId, label: 'Customer care', moderator: false, owner: false };
  const messaging = { ...initialMessagingState, rooms: new Map([[roomId, info]]) };
  mountInSession(<Groups route={{ __tpe: 'Groups' }} />, { state: { messaging }, runtime: { navigator: { push } } });
  await expect.element(page.getByRole('heading', { name: 'Today' })).toBeVisible();
  await page.getByRole('button', { name: 'Customer care' }).click();
  expect(push).toHaveBeenCalledExactlyOnceWith({ __tpe: 'GroupSingle', roomId });
  mountInSession(<Groups route={{ __tpe: 'Groups' }} />);
  await expect.element(page.getByText('You are in no group yet.')).toBeVisible();
});
