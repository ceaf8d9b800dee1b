import { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';

// Operands and results are hexadecimal strings, with "-" before negative numbers.
interface RNBigInt {
  readonly modPow: (base: string, exponent: string, modulus: string) => Promise<string>;
  readonly mod: (value: string, modulus: string) => Promise<string>;
}
const native = nativeModule<RNBigInt>('RNBigInt');

const hex = (value: bigint) => value.toString(16);
const number = (text: string) => BigInt(`0x${text}`);

const residue = (value: bigint, modulus: bigint) => ((value % modulus) + modulus) % modulus;
/**
 * Returns a function for remainders of values below the square of the modulus. It uses Barrett reduction, which divides
 * only once and then multiplies by the reciprocal: in Hermes, the JavaScript engine of phones, dividing big numbers is
 * forty times slower than multiplying them.
 */
const remainderBy = (modulus: bigint) => {
  const size = BigInt(modulus.toString(2).length);
  const reciprocal = (1n << (2n * size)) / modulus;
  return (value: bigint) => {
    // The quotient, estimated from the upper half of the value, is at most three too small.
    let rest = value - (((value >> size) * reciprocal) >> size) * modulus;
    while (rest >= modulus) rest -= modulus;
    return rest;
  };
};
const power = (base: bigint, exponent: bigint, modulus: bigint) => {
  const remainder = remainderBy(modulus);
  const factor = residue(base, modulus);
  let result = residue(1n, modulus);
  for (const bit of exponent.toString(2)) {
    result = remainder(result * result);
    if (bit === '1') result = remainder(result * factor);
  }
  return result;
};

/** Prefers the native module, which is many times faster. Uses `compute` if the module is missing or fails. */
const preferNative = (ask: (module: RNBigInt) => Promise<string>, compute: () => bigint): Effect.Effect<bigint> => {
  const here = Effect.sync(compute);
  return native
    ? Effect.catch(
        attempt(async () => number(await ask(native))),
        () => here,
      )
    : here;
};

/** Calculates `base ** exponent % modulus`. The result is never negative, even for a negative base. */
export const modPow = (base: bigint, exponent: bigint, modulus: bigint) =>
  preferNative(
    (module) => module.modPow(hex(base), hex(exponent), hex(modulus)),
    () => power(base, exponent, modulus),
  );
/** Calculates `value % modulus`. The result is never negative, even for a negative value. */
export const mod = (value: bigint, modulus: bigint) =>
  preferNative(
    (module) => module.mod(hex(value), hex(modulus)),
    () => residue(value, modulus),
  );
