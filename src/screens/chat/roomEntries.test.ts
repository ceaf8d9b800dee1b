import { v1 } from 'uuid';
import { afterEach, expect, test, vi } from 'vitest';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId } from '../../messages/shared/Ids';
import { roomEntries } from './roomEntries';

afterEach(() => vi.unstubAllEnvs());

/** An id created on this day of March 2026. Day 32 is the first of April. */
const id = (day: number, ...time: readonly number[]) => v1({ msecs: new Date(2026, 2, day, ...time).getTime() });
const room = (label: string, created: string, more: Partial<RoomInfo> = {}): RoomInfo => ({
  ...{ room: created as RoomGroupId, label, moderator: false, owner: false, ...more },
});
const unread = (messageId: string): Partial<RoomInfo> => ({ unread: [{ id: messageId } as ClientRoomMessage, 1] });

test('groups rooms by the age of their latest activity, with the newest first', () => {
  const rooms = [
    room('created 30 days ago', id(1)),
    room('created 29 days ago', id(2)),
    room('written 7 days ago', id(1), { lastMessageRead: id(24) as ClientRoomMessageId }),
    room('written 6 days ago', id(1), { lastMessageRead: id(25) as ClientRoomMessageId }),
    room('written yesterday', id(1), unread(id(30, 23, 59, 59, 999))),
    room('written today', id(1), { lastMessageRead: id(2) as ClientRoomMessageId, ...unread(id(31)) }),
    // A message can seem to be from tomorrow if the phone's clock is slow.
    room('written tomorrow', id(1), unread(id(32))),
  ];
  const entries = roomEntries(rooms, new Date(2026, 2, 31, 12).getTime());
  expect(entries.map((entry) => ('age' in entry ? entry.age : entry.label))).toEqual([
    ...['today', 'written tomorrow', 'written today'],
    ...['lastWeek', 'written yesterday', 'written 6 days ago'],
    ...['lastMonth', 'written 7 days ago', 'created 29 days ago'],
    ...['older', 'created 30 days ago'],
  ]);
});

test('starts "Today" at midnight, also on days when daylight saving time begins or ends', () => {
  vi.stubEnv('TZ', 'Europe/Prague');
  const ageOf = (...at: readonly [string, string]) => {
    const [activity, now] = at.map((time) => new Date(time).getTime());
    return roomEntries([room('', v1({ msecs: activity! }))], now!)[0];
  };
  expect(ageOf('2026-03-28T23:30', '2026-03-29T12:00')).toEqual({ age: 'lastWeek' });
  expect(ageOf('2026-10-25T00:30', '2026-10-25T12:00')).toEqual({ age: 'today' });
});
