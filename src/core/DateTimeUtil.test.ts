import { afterEach, expect, test, vi } from 'vitest';
import { endOfDay, isEndOfDay, startOfDay } from './DateTimeUtil';

afterEach(() => vi.unstubAllEnvs());

const hour = 3_600_000;

test.each([
  ['Africa/Cairo', '2026-04-24', '2026-10-29'],
  ['Asia/Beirut', '2026-03-29', '2026-10-24'],
  ['America/Santiago', '2026-09-06', '2026-04-04'],
  ['America/Nuuk', '2026-03-28', '2026-10-24'],
  ['America/Havana', '2026-03-08', '2026-11-01'],
  ['Europe/Prague', '2026-03-29', '2026-10-25'],
])('ends a day in %s when the next one starts, even if the clocks change', (zone, short, long) => {
  vi.stubEnv('TZ', zone);
  const change = (day: string, hours: number) => {
    const noon = new Date(`${day}T12:00`).getTime();
    const [start, end] = [startOfDay(noon), endOfDay(noon)];
    expect(end + 1 - start).toBe(hours * hour);
    for (let at = start; at <= end; at += hour / 2) expect([startOfDay(at), endOfDay(at)]).toEqual([start, end]);
    expect([endOfDay(start - 1), startOfDay(end + 1)]).toEqual([start - 1, end + 1]);
    expect([end - 1, end, end + 1].map(isEndOfDay)).toEqual([false, true, false]);
  };
  change(short, 23);
  change(long, 25);
});

test('accepts both ends of a day whose last hour occurs twice', () => {
  vi.stubEnv('TZ', 'Africa/Cairo');
  const end = endOfDay(new Date(2026, 9, 29).getTime());
  expect([end - hour, end].map(isEndOfDay)).toEqual([true, true]);
});
