import { expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import { mod, modPow } from './BigIntPowers';

const run = Effect.runSync;

test.each([
  [4n, 13n, 497n, 445n],
  [-7n, 3n, 10n, 7n],
  [-7n, 2n, 10n, 9n],
  [5n, 0n, 1n, 0n],
  [3n, 2n, 9n, 0n],
  [2n, 2n ** 300n, 2n ** 127n - 1n, 2n ** 64n], // powers of 2 repeat every 127 steps, and 2^300 % 127 is 64
])('calculates %d to the power %d modulo %d as %d', (base, exponent, modulus, result) => {
  expect(run(modPow(base, exponent, modulus))).toBe(result);
});

test.each([2n, 3n, 10n, 255n, 256n, 257n, 2n ** 2032n - 1n, 2n ** 2032n, 2n ** 2032n + 1n])(
  'treats the modulus %d minus 1 as -1',
  (modulus) => {
    expect(run(modPow(modulus - 1n, 2n, modulus))).toBe(1n);
    expect(run(modPow(modulus - 1n, 2n ** 64n + 1n, modulus))).toBe(modulus - 1n);
  },
);

test('agrees with plain arithmetic for numbers of any size', () => {
  let seed = 1;
  const digit = () => {
    seed = (seed * 48_271) % 2_147_483_647; // the same sequence in each run
    return (seed >> 8) % 16;
  };
  const number = (digits: number) => BigInt(`0x${Array.from({ length: digits }, () => digit().toString(16)).join('')}`);
  for (let size = 1; size <= 200; size++) {
    const [base, exponent, modulus] = [number(1 + (size % 90)), number(1 + (size % 5)), number(size) + 1n];
    let expected = 1n % modulus;
    for (const bit of exponent.toString(2)) expected = (expected * expected * (bit === '1' ? base : 1n)) % modulus;
    expect(run(modPow(base, exponent, modulus)), `${base} ** ${exponent} % ${modulus}`).toBe(expected);
  }
});

test('never returns a negative remainder', () => {
  expect([run(mod(-1n, 7n)), run(mod(-7n, 7n)), run(mod(9n, 7n))]).toEqual([6n, 0n, 2n]);
});

test('passes hexadecimal strings to the native module, and calculates the result itself if that fails', async () => {
  const native = { modPow: vi.fn(async () => 'ff'), mod: () => Promise.reject(new Error('out of memory')) };
  vi.resetModules();
  vi.doMock('./nativeModule', () => ({ nativeModule: () => native }));
  const powers = await import('./BigIntPowers');
  expect(await Effect.runPromise(powers.modPow(-255n, 16n, 4096n))).toBe(255n);
  expect(native.modPow).toHaveBeenCalledWith('-ff', '10', '1000');
  expect(await Effect.runPromise(powers.mod(-1n, 7n))).toBe(6n);
});
