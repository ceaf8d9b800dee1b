import { expect, test } from 'vitest';
import { formatDuration } from './formatDuration';

test.each([
  [3_723_000, true, '01:02:03'],
  [3_723_000, false, '01:02'],
  [-61_000, false, '-00:01'],
  [360_000_000, false, '100:00'],
  [0, true, '00:00:00'],
])('formats %d ms (with seconds: %s) as %s', (duration, withSeconds, text) => {
  expect(formatDuration(duration, withSeconds)).toBe(text);
});
