import { Deferred, Effect, Exit } from '../effect';

/**
 * For requests that replace each other, one kind under each key. A later one ends the one before it, which could
 * otherwise be sent again after it when no answer comes. Whether they succeed is told to nobody.
 */
export const makeLatestOnly = <K>() => {
  const overtaken = new Map<K, Deferred.Deferred<void>>();
  return (key: K, request: Effect.Effect<unknown, unknown>): Effect.Effect<void> =>
    Effect.suspend(() => {
      const before = overtaken.get(key);
      const next = Deferred.makeUnsafe<void>();
      overtaken.set(key, next);
      if (before) Deferred.doneUnsafe(before, Exit.void);
      return Effect.raceFirst(Effect.ignore(request), Deferred.await(next));
    });
};
