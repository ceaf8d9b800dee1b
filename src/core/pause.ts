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

/**
 * Waits until something may be asked for again, and yields how many failures count from then on. The first whose time has
 * come takes all others along, since one sign-in serves them all.
 */
export const pause = (failures: number): Effect.Effect<number> =>
  Effect.gen(function* () {
    const asked = next;
    const least = pauseAfter(0);
    yield* Effect.sleep(least);
    const others = yield* Effect.timeoutOption(Deferred.await(asked), pauseAfter(failures) - least);
    if (Option.isNone(others)) askAgain(true);
    return (yield* Deferred.await(asked)) ? failures + 1 : 0;
  });
