import { enumeration, int32, makeCodec, optional, record, type Type, text } from '../src/core/Codec';

const Mishap = enumeration('Mishap', 'held', 'lost', 'never', 'slow', 'unheard');
const Refusal = record('Refusal', { status: int32 });

/** Something that goes wrong with the next requests whose path matches. */
export const Fault = record('Fault', {
  /** A regular expression. */
  path: text,
  /** How many requests suffer from it: one, unless told. */
  times: optional(int32),
  /**
   * A status refuses the request, and `unheard` ends its connection before anything is done. The others carry it out, but
   * the answer waits until the test lets it go, is lost with its connection, or never comes. If the service is `slow`, even
   * the work waits for that, though its client may have given up.
   */
  fault: makeCodec<Type<typeof Mishap> | Type<typeof Refusal>>(
    'Mishap or Refusal',
    (json) => (typeof json === 'object' ? Refusal.read(json) : Mishap.read(json)),
    (value) => value,
  ),
});
export type Fault = Type<typeof Fault>;

/** A fault as a request meets it. */
export interface MetFault extends Fault {
  /** Ends when the test lets go what is held or slow. */
  readonly released: Promise<void>;
}

export const makeFaults = () => {
  const waiting: { readonly pattern: RegExp; readonly fault: MetFault; times: number }[] = [];
  const gates: (() => void)[] = [];
  return {
    add: (fault: Fault) => {
      const released = new Promise<void>((open) => gates.push(open));
      waiting.push({ pattern: new RegExp(fault.path), fault: { ...fault, released }, times: fault.times ?? 1 });
    },
    /** The oldest fault that waits for this path. */
    next: (path: string) => {
      const found = waiting.find(({ pattern, times }) => times > 0 && pattern.test(path));
      if (found) found.times--;
      return found?.fault;
    },
    /** Nothing more goes wrong. */
    end: () => {
      waiting.length = 0;
    },
    /** Lets go what is held or slow, also for requests that are still to arrive. */
    release: () => {
      for (const open of gates.splice(0)) open();
    },
  };
};
