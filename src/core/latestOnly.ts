import { Deferred, Effect, Exit } from '../effect';

/**
 * Returns a function for requests of which only the latest matters. Each request interrupts the previous one with the
 * same key, which might otherwise arrive later. The interrupted request counts as successful.
 */
export const makeLatestOnly = <K>() => {
  const overtaken = new Map<K, Deferred.Deferred<void>>();
  return <E>(key: K, request: Effect.Effect<unknown, E>): Effect.Effect<void, E> =>
    Effect.suspend(() => {
      const before = overtaken.get(key);
      const next = Deferred.makeUnsafe<void>();
      overtaken.set(key, next);
      if (before) Deferred.doneUnsafe(before, Exit.void);
      const forget = Effect.sync(() => overtaken.get(key) === next && overtaken.delete(key));
      return Effect.ensuring(Effect.raceFirst(Effect.asVoid(request), Deferred.await(next)), forget);
    });
};
