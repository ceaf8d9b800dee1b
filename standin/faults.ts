import { enumeration, int32, makeCodec, optional, record, type Type, text } from '../src/core/Codec';

const Mishap = enumeration('Mishap', 'slow', 'lost', 'never');
const Refusal = record('Refusal', { status: int32 });

/** Something that goes wrong with the next requests whose path matches. */
export const Fault = record('Fault', {
  /** A regular expression. */
  path: text,
  /** How many requests suffer from it: one, unless told. */
  times: optional(int32),
  /**
   * A status refuses the request. The others carry it out, but the answer comes late (by `ms`),
   * is lost with its connection, or never comes.
   */
  fault: makeCodec<Type<typeof Mishap> | Type<typeof Refusal>>(
    'Mishap or Refusal',
    (json) => (typeof json === 'object' ? Refusal.read(json) : Mishap.read(json)),
    (value) => value,
  ),
  ms: optional(int32),
});
export type Fault = Type<typeof Fault>;

export const makeFaults = () => {
  const waiting: { readonly pattern: RegExp; readonly fault: Fault; times: number }[] = [];
  return {
    add: (fault: Fault) => {
      waiting.push({ pattern: new RegExp(fault.path), fault, times: fault.times ?? 1 });
    },
    /** The oldest fault that waits for this path. */
    next: (path: string) => {
      const found = waiting.find(({ pattern, times }) => times > 0 && pattern.test(path));
      if (found) found.times--;
      return found?.fault;
    },
  };
};
