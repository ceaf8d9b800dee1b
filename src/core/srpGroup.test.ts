import { checkPrimeSync, createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { srpGroup } from './srpGroup';

const { N, g, k } = srpGroup;

test('g generates the whole group, so that responses reveal nothing about passwords', () => {
  expect([N.toString(2).length, g, N % 8n]).toEqual([2032, 2n, 3n]);
  expect([N, (N - 1n) / 2n].map((number) => checkPrimeSync(number))).toEqual([true, true]);
});

test('k is the SHA-256 of N and g', () => {
  const bytes = [N, g].map((number) => Buffer.from(number.toString(16).padStart(508, '0'), 'hex'));
  expect(k).toBe(BigInt(`0x${createHash('sha256').update(Buffer.concat(bytes)).digest('hex')}`));
});
