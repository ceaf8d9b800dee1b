import { Deferred, Effect, Exit, Option } from '../effect';

/** The first pause after a failure, in milliseconds. */
const shortest = 5_000;
const halfAMinute = 30_000;
/** A random factor per app start, so that not all phones retry at the same moment after an outage. */
const ownPart = 1 - Math.random() / 5;

/** How long to pause (ms) after `failures` earlier failures. Doubles each time, so that the service can recover. */
export const pauseAfter = (failures: number, longest = halfAMinute) =>
  ownPart * Math.min(shortest * 2 ** failures, longest);

/** The signal that ends all current pauses. True keeps their failure counts, false resets them. */
let next = Deferred.makeUnsafe<boolean>();
const askAgain = (counts: boolean) => {
  const now = next;
  next = Deferred.makeUnsafe();
  Deferred.doneUnsafe(now, Exit.succeed(counts));
};
/** Called on a new network, a new connection or a user action: ends pauses early and resets their failure counts. */
export const beginAnew = () => askAgain(false);

/** How often a request has failed in a row, and the signal that can end its next pause early. */
export interface Failures {
  readonly count: number;
  readonly told: typeof next;
}

/**
 * Pauses before a retry and returns the new failure count. When one pause ends, all others end too, so that one sign-in
 * serves all retries. Still, no pause is shorter than `pauseAfter(0)`.
 */
export const pause = ({ count, told }: Failures = { count: 0, told: next }): Effect.Effect<Failures> =>
  Effect.gen(function* () {
    const least = pauseAfter(0);
    yield* Effect.sleep(least);
    const others = yield* Effect.timeoutOption(Deferred.await(told), pauseAfter(count) - least);
    if (Option.isNone(others)) askAgain(true);
    return { count: (yield* Deferred.await(told)) ? count + 1 : 0, told: next };
  });
