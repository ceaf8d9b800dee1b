import { Effect } from '../effect';
import { attempt } from './attempt';
import { nativeModule } from './nativeModule';

// All operands and results are hexadecimal texts, with "-" before a negative number.
interface RNBigInt {
  readonly modPow: (base: string, exponent: string, modulus: string) => Promise<string>;
  readonly mod: (value: string, modulus: string) => Promise<string>;
}
const native = nativeModule<RNBigInt>('RNBigInt');

const hex = (value: bigint) => value.toString(16);
const number = (text: string) => BigInt(`0x${text}`);

const residue = (value: bigint, modulus: bigint) => ((value % modulus) + modulus) % modulus;
/**
 * The remainder of what is less than the modulus squared. Hermes, the engine of phones, divides big numbers forty times
 * slower than it multiplies them. So it divides but once, and multiplies with the reciprocal from then on (Barrett).
 */
const remainderBy = (modulus: bigint) => {
  const size = BigInt(modulus.toString(2).length);
  const reciprocal = (1n << (2n * size)) / modulus;
  return (value: bigint) => {
    // The upper half of the value tells how often the modulus is in it, but for three at most.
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

/** The native side is many times faster, but what it cannot do is done here. */
const preferNative = (ask: (module: RNBigInt) => Promise<string>, compute: () => bigint): Effect.Effect<bigint> => {
  const here = Effect.sync(compute);
  return native
    ? Effect.catch(
        attempt(async () => number(await ask(native))),
        () => here,
      )
    : here;
};

/** From 0 to the modulus, also for a negative base. */
export const modPow = (base: bigint, exponent: bigint, modulus: bigint) =>
  preferNative(
    (module) => module.modPow(hex(base), hex(exponent), hex(modulus)),
    () => power(base, exponent, modulus),
  );
/** From 0 to the modulus, also for a negative value. */
export const mod = (value: bigint, modulus: bigint) =>
  preferNative(
    (module) => module.mod(hex(value), hex(modulus)),
    () => residue(value, modulus),
  );
