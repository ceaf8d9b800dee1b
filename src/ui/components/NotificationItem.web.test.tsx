import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { read } from '../../../test/read';
import { startOfDay } from '../../core/DateTimeUtil';
import { timestampMillis } from '../../core/Id';
import { Effect } from '../../effect';
import type { ClientNotificationId } from '../../messages/feed/UserClientNotification';
import { UserNotificationType } from '../../messages/feed/UserNotificationType';
import { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { RuntimeContext } from '../framework/component';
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

const done: unknown[] = [];
let offline = false;
const note = (what: unknown) => Effect.sync(() => void done.push(what));
const mark =
  (kind: string) =>
  (...ids: readonly string[]) =>
    Effect.andThen(note([kind, ...ids]), offline ? Effect.fail({ message: 'offline' }) : Effect.void);
const runtime = {
  navigator: { push: note },
  routing: { notification: { markTaskSeen: mark('task'), markTaskCommentSeen: mark('comment') } },
} as unknown as MobileRuntime;

const today = startOfDay(timestampMillis(id as ClientNotificationId));
const show = (notification: object, more: Partial<NotificationItem> = {}) => {
  done.length = 0;
  const item: NotificationItem = {
    id: id as ClientNotificationId,
    seen: false,
    notification: read(UserNotificationType, { taskId, by: { __tpe: 'Anonymous' }, ...notification }),
    task: taskOf(tasks.byHand),
    today,
    ...more,
  };
  mount(
    <RuntimeContext value={runtime}>
      <NotificationItem {...item} />
    </RuntimeContext>,
  );
};
afterEach(() => {
  offline = false;
  vi.restoreAllMocks();
});

const created = { __tpe: 'TaskContentUpdated' };
const mail = { __tpe: 'TaskUpdated', update: { __tpe: 'AppendCommunicationMessage', messageId, outgoing: false } };
const route = { __tpe: 'TaskDetail', taskId };

test.each<[string, object, Partial<NotificationItem>, string, readonly unknown[]]>([
  ['a change', created, { originator: eva }, 'Content updated (Eva Malá)', [route, ['task', taskId, id]]],
  ['a comment', { __tpe: 'CommentAppended', by: id }, {}, 'Comment appended', [route, ['comment', taskId, id]]],
  ['an e-mail', mail, {}, 'Message appended', [{ ...route, messageId }, ['task', taskId, id]]],
  ['what was seen', created, { seen: true }, 'Content updated', [route]],
  ['a call', created, { task: taskOf(tasks.call), originator: eva }, 'Eva Malá', [route, ['task', taskId, id]]],
])('a press opens the task, then marks the entry as seen: %s', async (_, notification, more, text, expected) => {
  show(notification, more);
  await page.getByText(text, { exact: true }).click();
  expect(done).toEqual(expected);
});

test('a mark that fails is logged, and the task stays open', async () => {
  offline = true;
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  show(created);
  await page.getByRole('button').click();
  expect(warn).toHaveBeenCalledWith('Failed to mark as read', 'offline');
  expect(done[0]).toEqual(route);
});

test('while the task is not known, there is nothing to press', async () => {
  show(created, { task: undefined });
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
});

test('only entries of earlier days show their date', async () => {
  show(created);
  await expect.element(page.getByText(/^\d\d:\d\d$/)).toBeVisible();
  show(created, { today: today + 86_400_000 });
  await expect.element(page.getByText(/^\d\d\/\d\d\/\d{4} \d\d:\d\d$/)).toBeVisible();
});
