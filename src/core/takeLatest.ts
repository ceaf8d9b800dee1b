import { Deferred, Effect, Exit } from '../effect';

/**
 * Returns a function that runs requests when only the latest one matters. Each request interrupts the previous request
 * with the same key, whose response might otherwise arrive later. The interrupted request counts as successful.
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
