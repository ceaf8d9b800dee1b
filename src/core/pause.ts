import { Deferred, Effect, Exit, Option } from '../effect';

/** In milliseconds. */
const shortest = 5_000;
const halfAMinute = 30_000;
/** Else all phones would come back to a service at the same moment. */
const ownPart = 1 - Math.random() / 5;

/** In milliseconds, how long to wait with what has failed so often: ever longer, so that a service in trouble can get up. */
export const pauseAfter = (failures: number, longest = halfAMinute) =>
  ownPart * Math.min(shortest * 2 ** failures, longest);

/** Tells all who wait whether what has failed before still counts. */
let next = Deferred.makeUnsafe<boolean>();
const askAgain = (counts: boolean) => {
  const now = next;
  next = Deferred.makeUnsafe();
  Deferred.doneUnsafe(now, Exit.succeed(counts));
};
/** There is a new network or connection, or somebody uses the app: nobody need wait any longer. */
export const beginAnew = () => askAgain(false);

/** How often something has failed, and what has been told since it was asked for last. */
export interface Failures {
  readonly count: number;
  readonly told: typeof next;
}

/**
 * Waits until something may be asked for again, and yields what counts from then on. The first whose time has come takes
 * all others along, since one sign-in serves them all.
 */
export const pause = ({ count, told }: Failures = { count: 0, told: next }): Effect.Effect<Failures> =>
  Effect.gen(function* () {
    const least = pauseAfter(0);
    yield* Effect.sleep(least);
    const others = yield* Effect.timeoutOption(Deferred.await(told), pauseAfter(count) - least);
    if (Option.isNone(others)) askAgain(true);
    return { count: (yield* Deferred.await(told)) ? count + 1 : 0, told: next };
  });
