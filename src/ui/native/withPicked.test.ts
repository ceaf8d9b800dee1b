import { expect, test } from 'vitest';
import { withPicked } from './withPicked';

const endOfDay = new Date(2026, 0, 31, 23, 59, 59, 999);

test.each([
  ['date', new Date(2026, 1, 28, 0, 0), new Date(2026, 1, 28, 23, 59, 59, 999)],
  ['time', new Date(2026, 5, 1, 23, 59), endOfDay],
  ['time', new Date(2026, 0, 31, 8, 5), new Date(2026, 0, 31, 8, 5, 59, 999)],
] as const)('a picked %s changes nothing else', (mode, picked, result) =>
  expect(new Date(withPicked(mode, endOfDay.getTime(), picked))).toEqual(result),
);
