import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import { compareIds, fromString, type Id, timestampMillis } from './Id';
import { JsonFailure } from './JsonFailure';

const canonical = '0f0e0d0c-0b0a-11f1-8000-0123456789ab';

test.each([
  [canonical, canonical],
  ['0F0E0D0C0B0A11F180000123456789AB', canonical],
  ['1-2-3-4-5', '00000001-0002-0003-0004-000000000005'],
  [`${canonical}-`, canonical],
  ['0f0e0d0c-0b0a-11f1-8000', undefined],
  ['0f0e0d0c-0b0a-11f1-8000-0123456789ag', undefined],
  ['0f0e0d0c--11f1-8000-0123456789ab', undefined],
  ['', undefined],
])('reads %j as the id %s', (text, id) => {
  const read = fromString(text);
  expect(read instanceof JsonFailure ? undefined : read).toBe(id);
});

test('returns when an id was created', () => {
  for (const msecs of [0, 1_766_620_800_123, 4_102_444_799_999]) {
    expect(timestampMillis(v1({ msecs, nsecs: 9_999 }) as Id)).toBe(msecs);
  }
});

test('sorts ids by time of creation, then by their last 64 bits as a signed number', () => {
  const ids = [
    'ffffffff-0b09-11f1-8000-000000000000',
    '00000000-0b0a-11f1-8000-000000000001',
    '00000000-0b0a-11f1-bfff-000000000000',
    '00000000-0b0a-11f1-0000-000000000000',
    '00000001-0b0a-11f1-8000-000000000000',
    '00000000-0000-11f2-8000-000000000000',
  ] as Id[];
  expect([...ids].reverse().sort(compareIds)).toEqual(ids);
  expect(compareIds(ids[0]!, 'ffffffff-0b09-41f1-8000-000000000000' as Id)).toBe(0); // ignores the UUID version
});
