import { expect, test } from 'vitest';
import type { Id } from '../../core/Id';
import { complete, loading, more } from '../../core/Pages';
import type { Contact } from '../../messages/contact/Contact';
import type { ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { ContactId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { initialTaskNotificationState, type TaskNotificationState } from './TaskNotificationState';
import * as Syntax from './TaskNotificationStateSyntax';

/** Made at this minute; the texts of these ids do not sort by time. */
const idAt = (minute: number) => {
  const ticks = (BigInt(minute) * 600_000_000n + 0x1e0_0000_0000_0000n).toString(16).padStart(15, '0');
  return `${ticks.slice(7)}-${ticks.slice(3, 7)}-1${ticks.slice(0, 3)}-8000-000000000000` as Id as ClientNotificationId;
};
const note = (
  minute: number,
  { seen = false, progress = false, taskId = `t${minute}` } = {},
): UserClientNotification => ({
  notificationId: idAt(minute),
  seen,
  tpe: {
    __tpe: 'TaskUpdated',
    taskId: taskId as TaskId,
    by: { __tpe: 'ContactRequestOwner', abId: 'ab' as never, contactId: `c${taskId}` as ContactId },
    update: { __tpe: progress ? 'CallStatusProgress' : 'Other' } as never,
  },
});
const notes = (from: number, to: number) => Array.from({ length: from - to + 1 }, (_, i) => note(from - i));
const minutes = ({ notifications }: TaskNotificationState) =>
  notifications.map(({ notificationId }) => [...Array(200).keys()].find((minute) => idAt(minute) === notificationId));

const loaded = (from: number, to: number) => Syntax.appendPage(initialTaskNotificationState, notes(from, to));

test('each notification is listed once, the newest first, however pages and pushes cross', () => {
  const pushed = Syntax.receive(initialTaskNotificationState, note(30));
  const page = [note(30), ...notes(29, 11)];
  const state = Syntax.appendPage(Syntax.appendPage(Syntax.receive(pushed, note(31)), page), notes(10, 9), idAt(11));
  expect(minutes(state)).toEqual(Array.from({ length: 23 }, (_, i) => 31 - i));
  expect(state).toMatchObject({ loaded: true, pages: complete, unseenCount: 2 });
  expect(Syntax.receive(loaded(20, 1), note(21)).pages).toBe(more);
});

test('what was seen while a page was on its way stays seen', () => {
  const seen = Syntax.userSeenNotification(loaded(3, 1), { notificationId: idAt(2), seenBefore: false });
  const state = Syntax.appendPage(seen, notes(3, 1));
  expect(state.notifications.map((notification) => notification.seen)).toEqual([false, true, false]);
});

test('what came while there was no connection counts, though earlier ones were acknowledged before it was read', () => {
  const anew = { ...Syntax.reset(loaded(20, 1)), unseenCount: 25 };
  const acknowledged = Syntax.userSeenNotification(anew, { notificationId: idAt(18), seenBefore: true });
  expect(Syntax.appendPage(acknowledged, notes(25, 6)).unseenCount).toBe(7);
});

test('otherwise the number of the service holds, whatever the page has', () => {
  const told = { ...initialTaskNotificationState, unseenCount: 7, lastFullAck: idAt(18) };
  expect(Syntax.appendPage(told, notes(20, 1)).unseenCount).toBe(7);
});

test('an older page that no longer fits the end of the list is dropped', () => {
  const state = { ...loaded(20, 1), pages: loading };
  expect(Syntax.appendPage(state, notes(20, 1), idAt(40))).toEqual({ ...state, pages: more });
});

test('while the feed is loaded anew it stays as it was, without a gap afterwards', () => {
  const anew = Syntax.receive(Syntax.reset(loaded(30, 11)), note(61));
  expect(minutes(anew)).toHaveLength(21);
  expect(Syntax.appendPage(anew, notes(10, 1), idAt(11))).toBe(anew);
  expect(minutes(Syntax.appendPage(anew, notes(60, 41)))).toEqual(Array.from({ length: 21 }, (_, i) => 61 - i));
});

test('closing the drawer keeps the newest 60 with their tasks and contacts', () => {
  const open = { ...loaded(61, 3), drawerOpen: true, pages: complete };
  const shared = Syntax.appendPage(open, [note(2, { taskId: 't50' }), note(1)], idAt(3));
  const tasks = ['t50', 't1'].map((id) => ({ id }) as ClientUserTask);
  const contacts = ['ct50', 'ct1'].map((id) => ({ id, merged: new Set() }) as unknown as Contact);
  const state = Syntax.addRelated(shared, tasks, contacts);
  expect(state.notifications).toHaveLength(61);
  const closed = Syntax.closeDrawer(state);
  expect(minutes(closed).slice(-2)).toEqual([3, 2]);
  expect([...closed.notificationTasks.keys(), ...closed.ownerContacts.keys()]).toEqual(['t50', 'ct50']);
  expect(closed.pages).toBe(more);
  expect(Syntax.closeDrawer({ ...closed, drawerOpen: true, pages: complete }).pages).toBe(complete);
});

const listed = Syntax.appendPage(initialTaskNotificationState, [
  note(5, { progress: true }),
  note(4),
  note(3, { seen: true }),
  note(2),
]);
test.each<[string, (state: TaskNotificationState) => TaskNotificationState, number, readonly boolean[]]>([
  ['a new one', (s) => Syntax.receive(s, note(6)), 4, [false, false, false, true, false]],
  ['one seen already', (s) => Syntax.receive(s, note(6, { seen: true })), 3, [true, false, false, true, false]],
  ['a step of a call', (s) => Syntax.receive(s, note(6, { progress: true })), 3, [false, false, false, true, false]],
  [
    'one read',
    (s) => Syntax.userSeenNotification(s, { notificationId: idAt(4), seenBefore: false }),
    2,
    [false, true, true, false],
  ],
  [
    'all read up to one',
    (s) => Syntax.userSeenNotification(s, { notificationId: idAt(3), seenBefore: true }),
    1,
    [false, false, true, true],
  ],
  [
    'all read',
    (s) => Syntax.userSeenNotification(s, { notificationId: idAt(5), seenBefore: true }),
    0,
    [true, true, true, true],
  ],
])('the unseen are counted: %s', (_, change, count, seen) => {
  const state = change({ ...listed, unseenCount: 3 });
  expect(Syntax.unseen(state)).toBe(count);
  expect(state.notifications.map((notification) => Syntax.isSeen(state, notification))).toEqual(seen);
});
