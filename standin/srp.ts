import { createHash, randomBytes } from 'node:crypto';
import { srpGroup } from '../src/core/srpGroup';

const { N, g, k } = srpGroup;

const hash = (text: string) => createHash('sha256').update(text).digest('hex');
const number = (hexadecimal: string) => BigInt(`0x${hexadecimal}`);
const randomText = () => randomBytes(32).toString('hex');

const power = (base: bigint, exponent: bigint) => {
  let result = 1n;
  let square = base % N;
  for (let rest = exponent; rest > 0n; rest >>= 1n) {
    if (rest & 1n) result = (result * square) % N;
    square = (square * square) % N;
  }
  return result;
};

/** What the service keeps of a password: enough to check it, too little to sign in with. */
export interface Verifier {
  readonly salt: string;
  readonly v: bigint;
}

export const enrol = (userName: string, password: string): Verifier => {
  const salt = randomText();
  const x = number(hash((salt + hash(`${userName}:${password}`)).toUpperCase())) % N;
  return { salt, v: power(g, x) };
};

const patience = 60_000;

/** The sign-ins that have begun on one server. */
export const makeSignIns = (verifierOf: (userName: string) => Verifier | undefined) => {
  const secret = randomText();
  const begun = new Map<string, { readonly userName: string; readonly M1: string }>();
  return {
    /** The first answer, or nothing for an `A` that would give the key away. */
    begin: (userName: string, A: string) => {
      if (number(A) % N === 0n) return undefined;
      // A stranger gets a salt as well, always the same, so that nobody can try out who has an account.
      const { salt, v } = verifierOf(userName) ?? { salt: hash(secret + userName), v: number(randomText()) };
      const b = number(randomText());
      const B = (k * v + power(g, b)) % N;
      // Upper case, because clients have to hash this text as it came and the number as they write it.
      const sent = B.toString(16).toUpperCase();
      const u = number(hash(A + B.toString(16)));
      const S = power(number(A) * power(v, u), b);
      begun.set(A, { userName, M1: hash(A + sent + S.toString(16)) });
      setTimeout(() => begun.delete(A), patience).unref();
      return { s: salt, b: sent };
    },
    /** Who has signed in, if the proof is right. There is one try for each beginning. */
    finish: (A: string, M1: string) => {
      const expected = begun.get(A);
      begun.delete(A);
      // A client may write the proof as a number, without leading zeros.
      return expected?.M1 === M1.padStart(64, '0') ? expected.userName : undefined;
    },
  };
};
