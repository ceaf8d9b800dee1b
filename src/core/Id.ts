import { type Codec, makeCodec, text } from './Codec';
import { JsonFailure } from './JsonFailure';

declare const kind: unique symbol;
/** A time-based UUID in canonical form, so that equal ids are equal strings. */
export type Id<Kind extends string = string> = string & { readonly [kind]: Kind };

const canonical = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;

const parseGroup = (group: string) => (/^[0-9a-f]{1,16}$/i.test(group) ? BigInt(`0x${group}`) : undefined);

/** Parses an id. Also accepts upper case, 32 digits without hyphens, and groups without leading zeros. */
export const fromString = (given: string): Id | JsonFailure => {
  if (canonical.test(given)) return given as Id;
  let groups = given.split('-');
  while (groups.at(-1) === '') groups.pop();
  if (groups.length !== 5 && given.length === 32) {
    groups = [
      [0, 8],
      [8, 12],
      [12, 16],
      [16, 20],
      [20, 32],
    ].map(([from, to]) => given.slice(from, to));
  }
  if (groups.length !== 5) return new JsonFailure('Invalid UUID string: ', { value: given });
  const words = groups.map(parseGroup);
  if (words.includes(undefined)) return new JsonFailure('Invalid UUID string: ', { value: given });
  const [g1, g2, g3, g4, g5] = words as [bigint, bigint, bigint, bigint, bigint];
  const hex = (value: bigint) => BigInt.asUintN(64, value).toString(16).padStart(16, '0');
  const most = hex((((g1 << 16n) | g2) << 16n) | g3);
  const least = hex((g4 << 48n) | g5);
  return `${most.slice(0, 8)}-${most.slice(8, 12)}-${most.slice(12)}-${least.slice(0, 4)}-${least.slice(4)}` as Id;
};

export const id: Codec<Id> = makeCodec(
  'Id',
  (json) => {
    if (typeof json === 'string') return canonical.test(json) ? (json as Id) : fromString(json);
    return text.read(json) as JsonFailure;
  },
  (value) => value,
);
/** Returns the codec for ids of one kind, such as 'User'. The kind is only used by the type checker. */
export const idCodecOf = <const Kind extends string>(_kind: Kind) => id as unknown as Codec<Id<Kind>>;

declare const name: unique symbol;
/** An identifier that is not a UUID, such as a phone number. `Kind` is only used by the type checker. */
export type Name<Kind extends string> = string & { readonly [name]: Kind };
export const nameCodecOf = <const Kind extends string>(_kind: Kind) => text as unknown as Codec<Name<Kind>>;

/** The 60-bit timestamp as 15 hexadecimal digits, the most significant first. */
const toTimestampDigits = (of: Id) => of.slice(15, 18) + of.slice(9, 13) + of.slice(0, 8);

/** Whether the id contains the time of its creation. A server may also use random UUIDs, which have another version. */
export const isTimeBased = (of: Id): boolean => of[14] === '1';

/** When the id was created, in Unix milliseconds. */
export const timestampMillis = (of: Id): number => {
  const high = Number.parseInt(of.slice(15, 18) + of.slice(9, 13), 16);
  const low = Number.parseInt(of.slice(0, 8), 16);
  // (high * 2^32 + low) / 10,000, split into parts that a double holds exactly
  return high * 429_496 + Math.floor((high * 7_296 + low) / 10_000) - 12_219_292_800_000;
};

/** Returns the last 64 bits as a string that sorts like a signed number, negative if its first digit is 8 to f. */
const toSignedOrder = (of: Id) => ('89abcdef'.includes(of[19]!) ? '-' : '0') + of.slice(19);

/** Compares ids by time of creation, oldest first. Comparing them as strings would not sort by time. */
export const compareIds = (a: Id, b: Id): number => {
  const [x, y] = [toTimestampDigits(a), toTimestampDigits(b)];
  if (x !== y) return x < y ? -1 : 1;
  const [v, w] = [toSignedOrder(a), toSignedOrder(b)];
  return v === w ? 0 : v < w ? -1 : 1;
};
