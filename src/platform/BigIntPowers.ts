import { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';

// Operands and results are hexadecimal strings. Negative operands begin with "-". Results must not be negative.
interface RNBigInt {
  readonly modPow: (base: string, exponent: string, modulus: string) => Promise<string>;
  readonly mod: (value: string, modulus: string) => Promise<string>;
}
const native = nativeModule<RNBigInt>('RNBigInt');

const toHex = (value: bigint) => value.toString(16);
const parseHex = (text: string) => BigInt(`0x${text}`);

const getPositiveRemainder = (value: bigint, modulus: bigint) => ((value % modulus) + modulus) % modulus;
/**
 * Returns a function that calculates remainders of values below the modulus squared. Uses Barrett reduction, which
 * divides only once and then multiplies by the reciprocal. In Hermes, the JavaScript engine on phones, dividing big
 * numbers is forty times slower than multiplying them.
 */
const makeRemainder = (modulus: bigint) => {
  const size = BigInt(modulus.toString(2).length);
  const reciprocal = (1n << (2n * size)) / modulus;
  return (value: bigint) => {
    // The quotient is estimated from the upper half of the value. It may be up to 3 too small, which the loop corrects.
    let rest = value - (((value >> size) * reciprocal) >> size) * modulus;
    while (rest >= modulus) rest -= modulus;
    return rest;
  };
};
const calculateModPow = (base: bigint, exponent: bigint, modulus: bigint) => {
  const remainder = makeRemainder(modulus);
  const factor = getPositiveRemainder(base, modulus);
  let result = getPositiveRemainder(1n, modulus);
  for (const bit of exponent.toString(2)) {
    result = remainder(result * result);
    if (bit === '1') result = remainder(result * factor);
  }
  return result;
};

/** Prefers the native module, which is many times faster. Uses `compute` if the module is missing or fails. */
const preferNative = (
  callNative: (module: RNBigInt) => Promise<string>,
  compute: () => bigint,
): Effect.Effect<bigint> => {
  const computed = Effect.sync(compute);
  return native
    ? Effect.catch(
        attempt(async () => parseHex(await callNative(native))),
        () => computed,
      )
    : computed;
};

/** Calculates `base ** exponent % modulus`. The result is never negative, even for a negative base. */
export const modPow = (base: bigint, exponent: bigint, modulus: bigint) =>
  preferNative(
    (module) => module.modPow(toHex(base), toHex(exponent), toHex(modulus)),
    () => calculateModPow(base, exponent, modulus),
  );
/** Calculates `value % modulus`. The result is never negative, even for a negative value. */
export const mod = (value: bigint, modulus: bigint) =>
  preferNative(
    (module) => module.mod(toHex(value), toHex(modulus)),
    () => getPositiveRemainder(value, modulus),
  );
