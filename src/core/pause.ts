import { Deferred, Effect, Exit, Option } from '../effect';

/** The first pause after a failure, in milliseconds. */
const shortestPauseMs = 5_000;
const longestPauseMs = 30_000;
/** A random factor per app start, so that not all phones retry at the same moment after an outage. */
const jitter = 1 - Math.random() / 5;

/** How long to pause (ms) after `failures` earlier failures. Doubles each time, so that the service can recover. */
export const getBackoffMs = (failures: number, longest = longestPauseMs) =>
  jitter * Math.min(shortestPauseMs * 2 ** failures, longest);

/** Completing this signal ends all current pauses. True keeps their failure counts, and false resets the counts. */
let currentSignal = Deferred.makeUnsafe<boolean>();
const endPauses = (keepsCounts: boolean) => {
  const now = currentSignal;
  currentSignal = Deferred.makeUnsafe();
  Deferred.doneUnsafe(now, Exit.succeed(keepsCounts));
};
/** Ends pauses early and resets their failure counts, for example on a new network or when the user taps a button. */
export const resetBackoff = () => endPauses(false);

/** How often a request has failed in a row, and the signal that can end its next pause early. */
export interface RetryState {
  readonly count: number;
  readonly wakeSignal: typeof currentSignal;
}

/**
 * Pauses before a retry and returns the new failure count. When one pause ends, the others end too, so that all retries
 * can share one sign-in. Each pause lasts at least `getBackoffMs(0)`.
 */
export const pauseBeforeRetry = (
  { count, wakeSignal }: RetryState = { count: 0, wakeSignal: currentSignal },
): Effect.Effect<RetryState> =>
  Effect.gen(function* () {
    const least = getBackoffMs(0);
    yield* Effect.sleep(least);
    const wakeResult = yield* Effect.timeoutOption(Deferred.await(wakeSignal), getBackoffMs(count) - least);
    if (Option.isNone(wakeResult)) endPauses(true);
    return { count: (yield* Deferred.await(wakeSignal)) ? count + 1 : 0, wakeSignal: currentSignal };
  });
