import { Effect } from '../effect';

const toError = (reason: unknown) =>
  reason instanceof Error ? reason : new Error((reason as { message?: string } | undefined)?.message ?? String(reason));

/** Calls a function of the phone or browser. If it throws or rejects, fails with an `Error`, whatever was thrown. */
export const attempt = <A>(call: () => A | PromiseLike<A>): Effect.Effect<A, Error> =>
  Effect.tryPromise({ try: async () => call(), catch: toError });
