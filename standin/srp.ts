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

/** What the service stores instead of a password: enough to check the password, but not enough to sign in. */
export interface Verifier {
  readonly salt: string;
  readonly v: bigint;
}

export const makeVerifier = (userName: string, password: string): Verifier => {
  const salt = randomText();
  const x = number(hash((salt + hash(`${userName}:${password}`)).toUpperCase())) % N;
  return { salt, v: power(g, x) };
};

const signInTimeoutMs = 60_000;

/** Handles the two requests of each sign-in on one server. */
export const makeSignIns = (verifierOf: (userName: string) => Verifier | undefined) => {
  const secret = randomText();
  const begun = new Map<string, { readonly userName: string; readonly M1: string }>();
  return {
    /**
     * Returns the response to the client's public key `A`. Returns undefined if `A` is a multiple of `N`, because such
     * a key would allow signing in without the password.
     */
    begin: (userName: string, A: string) => {
      if (number(A) % N === 0n) return undefined;
      // An unknown user name also gets a salt, the same each time, so that nobody can find out which users exist.
      const { salt, v } = verifierOf(userName) ?? { salt: hash(secret + userName), v: number(randomText()) };
      const b = number(randomText());
      const B = (k * v + power(g, b)) % N;
      // Clients must compute `M1` from `B` as received, but `u` from `B` in lower case. The service sends `B` in upper
      // case, so that signing in fails if a client confuses the two.
      const sent = B.toString(16).toUpperCase();
      const u = number(hash(A + B.toString(16)));
      const S = power(number(A) * power(v, u), b);
      begun.set(A, { userName, M1: hash(A + sent + S.toString(16)) });
      setTimeout(() => begun.delete(A), signInTimeoutMs).unref();
      return { s: salt, b: sent };
    },
    /** Returns the name of the user if the proof is right. Each `A` allows one attempt. */
    finish: (A: string, M1: string) => {
      const expected = begun.get(A);
      begun.delete(A);
      // Clients may omit the leading zeros of the proof.
      return expected?.M1 === M1.padStart(64, '0') ? expected.userName : undefined;
    },
  };
};
