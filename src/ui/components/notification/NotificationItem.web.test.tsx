import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { read } from '../../../../test/read';
import { startOfDay } from '../../../core/DateTimeUtil';
import { timestampMillis } from '../../../core/Id';
import { Effect } from '../../../effect';
import type { ClientNotificationId } from '../../../messages/feed/UserClientNotification';
import { UserNotificationType } from '../../../messages/feed/UserNotificationType';
import { ClientUserTask } from '../../../messages/task/ClientUserTask';
import type { UserInfo } from '../../../messages/user/UserInfo';
import { NotificationItem } from './NotificationItem';

const [id, taskId, messageId] = ['1', '2', '3'].map((n) => `0000000${n}-0000-11f0-8000-000000000000`);
const leg = { ccId: id, partition: 1, tpe: { __tpe: 'Device', deviceId: id } };
const direction = { __tpe: 'Terminating', from: { __tpe: 'PublicCallLegContext' }, to: leg };
const tasks = {
  byHand: { __tpe: 'ManualTask' },
  call: { __tpe: 'CallSessionTask', nodeId: id, direction },
};
const taskOf = (tpe: object) =>
  read(ClientUserTask, {
    ...{ id: taskId, label: 'Router', owner: { __tpe: 'Anonymous' }, assignee: { __tpe: 'UnAssigned' } },
    ...{ due: { due: 5 }, tpe },
  });
const eva = { userName: 'eva', firstName: 'Eva', lastName: 'Malá' } as unknown as UserInfo;

const pressed = vi.fn((_: unknown) => Effect.void);
const today = startOfDay(timestampMillis(id as ClientNotificationId));
const show = (notification: object, more: Partial<NotificationItem> = {}) => {
  const item: NotificationItem = {
    id: id as ClientNotificationId,
    seen: false,
    notification: read(UserNotificationType, { taskId, by: { __tpe: 'Anonymous' }, ...notification }),
    task: taskOf(tasks.byHand),
    today,
    ...more,
  };
  mount(<NotificationItem {...item} signal={pressed} />);
};
const contentUpdated = { __tpe: 'TaskContentUpdated' };
const mail = { __tpe: 'TaskUpdated', update: { __tpe: 'AppendCommunicationMessage', messageId, outgoing: false } };

test.each<[string, object, Partial<NotificationItem>, string]>([
  ['a change', contentUpdated, { originator: eva }, 'Content updated (Eva Malá)'],
  ['a comment', { __tpe: 'CommentAppended', by: id }, {}, 'Comment appended'],
  ['an e-mail', mail, {}, 'Message appended'],
  ['a call', contentUpdated, { task: taskOf(tasks.call), originator: eva }, 'Eva Malá'],
])('says what happened, and sends its id when pressed: %s', async (_, notification, more, text) => {
  show(notification, more);
  await page.getByText(text, { exact: true }).click();
  expect(pressed).toHaveBeenLastCalledWith({ __tpe: 'NotificationPressed', id });
});

test('cannot be pressed until the task is loaded, but already says what happened', async () => {
  show(contentUpdated, { task: undefined, originator: eva });
  await expect.element(page.getByText('Content updated (Eva Malá)')).toBeVisible();
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
});

test('shows the date only for notifications from earlier days', async () => {
  show(contentUpdated);
  await expect.element(page.getByText(/^\d\d:\d\d$/)).toBeVisible();
  show(contentUpdated, { today: today + 86_400_000 });
  await expect.element(page.getByText(/^\d\d\/\d\d\/\d{4} \d\d:\d\d$/)).toBeVisible();
});
