import { Deferred, Effect, Exit } from '../effect';

/**
 * For requests that replace each other, one kind under each key. A later one ends the one before it, which could
 * otherwise arrive after it. What it was to do does not matter any more then, so it counts as done.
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
