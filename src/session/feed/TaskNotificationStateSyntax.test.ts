import { expect, test } from 'vitest';
import type { Id } from '../../core/Id';
import { completePages, loadingPages, morePages } from '../../core/Pages';
import type { Contact } from '../../messages/contact/Contact';
import type { ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { ContactId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { initialTaskNotificationState, type TaskNotificationState } from './TaskNotificationState';
import * as Syntax from './TaskNotificationStateSyntax';

/** An id created `minute` minutes after a fixed time. Sorting these ids as strings does not sort them by time. */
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

test('lists each notification once, newest first, even if pages and push messages overlap', () => {
  const pushed = Syntax.addPushed(initialTaskNotificationState, note(30));
  const page = [note(30), ...notes(29, 11)];
  const state = Syntax.appendPage(Syntax.appendPage(Syntax.addPushed(pushed, note(31)), page), notes(10, 9), idAt(11));
  expect(minutes(state)).toEqual(Array.from({ length: 23 }, (_, i) => 31 - i));
  expect(state).toMatchObject({ loaded: true, pages: completePages, unseenCount: 2 });
  expect(Syntax.addPushed(loaded(20, 1), note(21)).pages).toBe(morePages);
});

test('keeps a seen mark that was set while a page was loading', () => {
  const seen = Syntax.markSeen(loaded(3, 1), { notificationId: idAt(2), seenBefore: false });
  const state = Syntax.appendPage(seen, notes(3, 1));
  expect(state.notifications.map((notification) => notification.seen)).toEqual([false, true, false]);
});

test('counts notifications missed while disconnected, even if older ones are marked as seen before the reload', () => {
  const anew = { ...Syntax.markOutdated(loaded(20, 1)), unseenCount: 25 };
  const acknowledged = Syntax.markSeen(anew, { notificationId: idAt(18), seenBefore: true });
  expect(Syntax.appendPage(acknowledged, notes(25, 6)).unseenCount).toBe(7);
});

test("keeps the service's count of unseen notifications when the newest page is loaded", () => {
  const told = { ...initialTaskNotificationState, unseenCount: 7, lastFullAck: idAt(18) };
  expect(Syntax.appendPage(told, notes(20, 1)).unseenCount).toBe(7);
});

test('drops an older page that no longer fits the end of the list', () => {
  const state = { ...loaded(20, 1), pages: loadingPages };
  expect(Syntax.appendPage(state, notes(20, 1), idAt(40))).toEqual({ ...state, pages: morePages });
});

test('keeps the feed visible while it is reloaded, and leaves no gap afterwards', () => {
  const anew = Syntax.addPushed(Syntax.markOutdated(loaded(30, 11)), note(61));
  expect(minutes(anew)).toHaveLength(21);
  expect(Syntax.appendPage(anew, notes(10, 1), idAt(11))).toBe(anew);
  expect(minutes(Syntax.appendPage(anew, notes(60, 41)))).toEqual(Array.from({ length: 21 }, (_, i) => 61 - i));
});

test('keeps the newest 60 notifications with their tasks and contacts when the drawer closes', () => {
  const open = { ...loaded(61, 3), drawerOpen: true, pages: completePages };
  const shared = Syntax.appendPage(open, [note(2, { taskId: 't50' }), note(1)], idAt(3));
  const tasks = ['t50', 't1'].map((id) => ({ id }) as ClientUserTask);
  const contacts = ['ct50', 'ct1'].map((id) => ({ id, merged: new Set() }) as unknown as Contact);
  const state = Syntax.addRelated(shared, tasks, contacts);
  expect(state.notifications).toHaveLength(61);
  const closed = Syntax.closeDrawer(state);
  expect(minutes(closed).slice(-2)).toEqual([3, 2]);
  expect([...closed.notificationTasks.keys(), ...closed.ownerContacts.keys()]).toEqual(['t50', 'ct50']);
  expect(closed.pages).toBe(morePages);
  expect(Syntax.closeDrawer({ ...closed, drawerOpen: true, pages: completePages }).pages).toBe(completePages);
});

const listed = Syntax.appendPage(initialTaskNotificationState, [
  note(5, { progress: true }),
  note(4),
  note(3, { seen: true }),
  note(2),
]);
test.each<[string, (state: TaskNotificationState) => TaskNotificationState, number, readonly boolean[]]>([
  ['a new one arrives', (s) => Syntax.addPushed(s, note(6)), 4, [false, false, false, true, false]],
  ['a seen one arrives', (s) => Syntax.addPushed(s, note(6, { seen: true })), 3, [true, false, false, true, false]],
  ['a call progresses', (s) => Syntax.addPushed(s, note(6, { progress: true })), 3, [false, false, false, true, false]],
  [
    'one is seen',
    (s) => Syntax.markSeen(s, { notificationId: idAt(4), seenBefore: false }),
    2,
    [false, true, true, false],
  ],
  [
    'all up to one are seen',
    (s) => Syntax.markSeen(s, { notificationId: idAt(3), seenBefore: true }),
    1,
    [false, false, true, true],
  ],
  [
    'all are seen',
    (s) => Syntax.markSeen(s, { notificationId: idAt(5), seenBefore: true }),
    0,
    [true, true, true, true],
  ],
])('counts the unseen notifications when %s', (_, change, count, seen) => {
  const state = change({ ...listed, unseenCount: 3 });
  expect(Syntax.countUnseen(state)).toBe(count);
  expect(state.notifications.map((notification) => Syntax.isSeen(state, notification))).toEqual(seen);
});
