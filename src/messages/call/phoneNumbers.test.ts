import { expect, test } from 'vitest';
import { Effect } from '../../effect';
import type { RegionCode } from '../shared/RegionCode';
import { mayBePhoneNumber, normalize, phoneNumberRules } from './phoneNumbers';

test('accepts any text as a phone number until the rules are loaded', async () => {
  const typed = () => ['777 123 456', '77712'].map((text) => mayBePhoneNumber(text, 'CZ' as RegionCode));
  expect(typed()).toEqual([true, true]);
  await Effect.runPromise(phoneNumberRules.load);
  expect(typed()).toEqual([true, false]);
});

test.each([
  ['777 123-456', 'CZ', '+420777123456'],
  ['777123456', undefined, undefined],
  ['+420777123456', undefined, '+420777123456'],
  ['+420 777 123 456', 'US', '+420777123456'],
  ['112', 'CZ', '112'],
  ['000', 'AU', '000'],
  ['06 6982 0000', 'IT', '+390669820000'],
  ['+800 0018 5927', undefined, '+80000185927'],
  ['77712', 'CZ', undefined],
  ['Novák', 'CZ', undefined],
  ['', 'CZ', undefined],
  ['777123456', 'constructor', undefined],
])('normalizes %s, typed in region %s, to %s', (typed, region, number) => {
  expect(normalize(typed, region as RegionCode | undefined)).toBe(number);
});
