import { enumeration, int32, makeCodec, optional, record, type Type, text } from '../src/core/Codec';

const FaultKind = enumeration(
  'FaultKind',
  'held', // handles the request, but responds only after `release`
  'lost', // handles the request, then closes the connection instead of responding
  'never', // handles the request, but never responds
  'slow', // starts to handle the request only after `release`, even if the client has given up
  'unheard', // closes the connection without handling the request
);
const Refusal = record('Refusal', { status: int32 });

/** A fault that the service simulates for the next requests whose path matches. */
export const Fault = record('Fault', {
  /** A regular expression for the path with its query. */
  path: text,
  /** How many requests are affected, by default one. */
  times: optional(int32),
  /** The way in which the request fails, or the HTTP status with which the service refuses it. */
  fault: makeCodec<Type<typeof FaultKind> | Type<typeof Refusal>>(
    'FaultKind or Refusal',
    (json) => (typeof json === 'object' ? Refusal.read(json) : FaultKind.read(json)),
    (value) => value,
  ),
});
export type Fault = Type<typeof Fault>;

/** A fault that applies to a request. */
export interface ActiveFault extends Fault {
  /** Resolves when the test releases held and slow requests. */
  readonly released: Promise<void>;
}

export const makeFaults = () => {
  const faults: { readonly pattern: RegExp; readonly fault: ActiveFault; times: number }[] = [];
  const releaseCallbacks: (() => void)[] = [];
  return {
    add: (fault: Fault) => {
      const released = new Promise<void>((open) => releaseCallbacks.push(open));
      faults.push({ pattern: new RegExp(fault.path), fault: { ...fault, released }, times: fault.times ?? 1 });
    },
    /** Returns the oldest fault that still applies to this path, and counts one use of it. */
    takeFault: (path: string) => {
      const found = faults.find(({ pattern, times }) => times > 0 && pattern.test(path));
      if (found) found.times--;
      return found?.fault;
    },
    /** Stops simulating faults. Requests that are already held back still wait for `release`. */
    clearFaults: () => {
      faults.length = 0;
    },
    /** Releases all requests that are held back. Existing faults do not hold back later requests either. */
    release: () => {
      for (const open of releaseCallbacks.splice(0)) open();
    },
  };
};
