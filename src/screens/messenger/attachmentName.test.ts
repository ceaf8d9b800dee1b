import { expect, test } from 'vitest';
import { fileName } from './attachmentName';

test.each([
  [{ mediaType: 'image/png', name: 'cat.gif' }, 'cat.gif'],
  [{ mediaType: 'image/png' }, '1700000000.png'],
  [{ mediaType: 'application/x-bzip2' }, '1700000000.boz'],
  [{ mediaType: 'text/plain' }, '1700000000'],
])('stores an attachment under its name, or under the current time if it has none: %j', (data, expected) => {
  expect(fileName({ size: 1, ...data }, 1_700_000_000_999)).toBe(expected);
});
