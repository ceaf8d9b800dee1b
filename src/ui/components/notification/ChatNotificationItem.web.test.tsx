import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import type { RoomId } from '../../../messages/messaging/RoomId';
import type { RoomInfo } from '../../../messages/messaging/RoomInfo';
import type { RoomGroupId, UserId } from '../../../messages/shared/Ids';
import type { UserInfo } from '../../../messages/user/UserInfo';
import type { MobileRuntime } from '../../../services/MobileRuntime';
import type { Notification, RoomNotification } from '../../../session/chat/Notification';
import { RuntimeContext } from '../../framework/component';
import { setLocale } from '../../labels/Labels';
import { ChatNotificationItem, getChatNotificationKey, makeChatNotificationProps } from './ChatNotificationItem';

const [me, eva, sales] = ['me', 'eva', 'sales'] as string[] as [UserId, UserId, RoomGroupId];
/** A user and a room that the app does not know. */
const [jan, room] = ['jan' as UserId, 'room' as RoomGroupId];
const known = {
  users: new Map([
    [me, { id: me, firstName: 'Ann', lastName: 'Baker' } as UserInfo],
    [eva, { id: eva, firstName: 'Eva', lastName: 'Malá' } as UserInfo],
  ]),
  rooms: new Map([[sales, { room: sales, label: 'Sales' } as RoomInfo]]),
  currentUser: me,
};
const unread = (room: RoomId, content: object, count = 1): Notification => ({
  __tpe: 'RoomNotification',
  room,
  message: { content } as RoomNotification['message'],
  unread: [],
  count,
});
const withEva: RoomId = { __tpe: 'UserPrivateRoom', from: eva, to: me };
const fromMe: RoomId = { __tpe: 'UserPrivateRoom', from: me, to: eva };
const inSales: RoomId = { __tpe: 'SubscribedRoom', room: sales };
const text = { __tpe: 'ClientTextContent', content: 'Lunch?' };
const file = { __tpe: 'ClientFileContent', fileName: 'menu.pdf' };

const done: unknown[] = [];
const record = (what: unknown) => Effect.sync(() => void done.push(what));
const show = (notification: Notification) => {
  done.length = 0;
  mount(
    <RuntimeContext value={{ navigator: { push: record } } as unknown as MobileRuntime}>
      <ChatNotificationItem {...makeChatNotificationProps(notification, known)} signal={record} />
    </RuntimeContext>,
  );
};

test.each<[string, Notification, string, string, object]>([
  ['one message', unread(withEva, text), 'Eva Malá', 'Lunch?', { __tpe: 'UserSingle', userId: eva }],
  ['several messages', unread(fromMe, text, 5), 'Eva Malá', '5 new messages', { __tpe: 'UserSingle', userId: eva }],
  ['a file in a room', unread(inSales, file), 'Sales', 'menu.pdf', { __tpe: 'GroupSingle', roomId: sales }],
  [
    'a user who has left',
    unread({ ...withEva, from: jan }, text),
    'Unknown user',
    'Lunch?',
    { __tpe: 'UserSingle', userId: jan },
  ],
  [
    'an unknown room',
    unread({ ...inSales, room }, text),
    'Unknown group',
    'Lunch?',
    { __tpe: 'GroupSingle', roomId: room },
  ],
])('shows the chat of unread messages, and opens it: %s', async (_, notification, title, preview, route) => {
  show(notification);
  await expect.element(page.getByText(title)).toBeVisible();
  await page.getByText(preview).click();
  expect(done).toEqual([route]);
});

test('accepts or rejects an invitation', async () => {
  const invitation: Notification = { __tpe: 'RoomInvitation', room: sales, invitedBy: eva, label: 'Sales' };
  show(invitation);
  await expect.element(page.getByText('Eva Malá')).toBeVisible();
  await page.getByRole('button', { name: 'accept' }).click();
  await page.getByRole('button', { name: 'reject' }).click();
  const answer = { roomId: sales, roomName: 'Sales' };
  expect(done).toEqual([
    { ...answer, accepted: true },
    { ...answer, accepted: false },
  ]);
});

test('the buttons are wide enough for their Czech titles on a small phone', async () => {
  setLocale('cs_CZ');
  onTestFinished(() => setLocale('en_US'));
  await page.viewport(327, 600);
  show({ __tpe: 'RoomInvitation', room: sales, invitedBy: eva, label: 'Sales' });
  for (const name of ['přijmout', 'odmítnout']) {
    const button = page.getByRole('button', { name });
    await expect.element(button).toBeVisible();
    const { paddingLeft, paddingRight } = getComputedStyle(button.element());
    const space = button.element().clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    // Phones would break the word where a browser lets it overflow.
    expect(page.getByText(name).element().clientWidth, name).toBeLessThanOrEqual(space);
  }
});

test('gives a private chat the same key whatever the order of its users', () => {
  const key = (room: RoomId) => getChatNotificationKey({ notification: unread(room, text) });
  expect(key(withEva)).toBe(key(fromMe));
  expect(key(withEva)).not.toBe(key(inSales));
});
