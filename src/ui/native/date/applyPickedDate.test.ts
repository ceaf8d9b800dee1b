import { afterEach, expect, test, vi } from 'vitest';
import { endOfDay } from '../../../core/DateTimeUtil';
import { applyPickedDate } from './applyPickedDate';

afterEach(() => vi.unstubAllEnvs());

const due = new Date(2026, 0, 31, 23, 59, 59, 999);

test.each([
  ['date', new Date(2026, 1, 28, 0, 0), new Date(2026, 1, 28, 23, 59, 59, 999)],
  ['time', new Date(2026, 5, 1, 23, 59), due],
  ['time', new Date(2026, 0, 31, 8, 5), new Date(2026, 0, 31, 8, 5, 59, 999)],
] as const)('changes only the picked %s', (mode, picked, result) =>
  expect(new Date(applyPickedDate(mode, due.getTime(), picked))).toEqual(result),
);

test('turns the end of a day into the end of the picked day, even if a clock change skips its last hour', () => {
  vi.stubEnv('TZ', 'America/Nuuk');
  const [friday, saturday] = [27, 28].map((day) => new Date(2026, 2, day));
  expect(applyPickedDate('date', endOfDay(friday!.getTime()), saturday!)).toBe(endOfDay(saturday!.getTime()));
});
