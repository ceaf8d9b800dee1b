import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import type { Id } from '../../core/Id';
import { fileName } from './attachmentName';

test.each([
  [{ mediaType: 'image/png', name: 'cat.gif' }, 'cat.gif'],
  [{ mediaType: 'image/png' }, '1700000000.png'],
  [{ mediaType: 'video/mp4' }, '1700000000.mp4'],
  [{ mediaType: 'application/x-bzip2' }, '1700000000.boz'],
  [{ mediaType: 'text/plain' }, '1700000000'],
])('stores an attachment under its name, or under the time of the message if it has none: %j', (data, expected) => {
  const message = v1({ msecs: 1_700_000_000_999 }) as Id;
  expect(fileName({ size: 1, ...data }, message)).toBe(expected);
});
