import { Effect } from '../effect';

const toError = (reason: unknown) =>
  reason instanceof Error ? reason : new Error((reason as { message?: string } | undefined)?.message ?? String(reason));

/** Calls the phone or the browser. What it throws or rejects with is the failure, always with a message. */
export const attempt = <A>(call: () => A | PromiseLike<A>): Effect.Effect<A, Error> =>
  Effect.tryPromise({ try: async () => call(), catch: toError });
