import { Deferred, Effect, Exit } from '../effect';

/**
 * Returns a function that runs requests, but only the latest one for each key. A new request interrupts the previous
 * one, whose response might otherwise arrive last. The interrupted request counts as successful.
 */
export const makeTakeLatest = <K>() => {
  const interruptSignals = new Map<K, Deferred.Deferred<void>>();
  return <E>(key: K, request: Effect.Effect<unknown, E>): Effect.Effect<void, E> =>
    Effect.suspend(() => {
      const before = interruptSignals.get(key);
      const next = Deferred.makeUnsafe<void>();
      interruptSignals.set(key, next);
      if (before) Deferred.doneUnsafe(before, Exit.void);
      const forget = Effect.sync(() => interruptSignals.get(key) === next && interruptSignals.delete(key));
      return Effect.ensuring(Effect.raceFirst(Effect.asVoid(request), Deferred.await(next)), forget);
    });
};
