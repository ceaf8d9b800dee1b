import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isToday } from './isToday';

beforeEach(() => {
  vi.stubEnv('TZ', 'Europe/Prague');
  vi.useFakeTimers({ now: new Date('2026-10-25T23:30') }); // a day of 25 hours
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each([
  ['2026-10-24T23:59:59.999', false],
  ['2026-10-25T00:00', true],
  ['2026-10-25T23:59:59.999', true],
  ['2026-10-26T00:00', false],
])('%s: %s', (instant, today) => {
  expect(isToday(Date.parse(instant))).toBe(today);
});
