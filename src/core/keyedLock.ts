import { Effect, Semaphore } from '../effect';

/** Returns a function that runs effects with the same key one at a time, and with different keys in parallel. */
export const makeKeyedLock = <K>() => {
  const locks = new Map<K, Semaphore.Semaphore>();
  return <A, E>(key: K, work: Effect.Effect<A, E>): Effect.Effect<A, E> =>
    Effect.suspend(() => {
      const lock = locks.get(key) ?? Semaphore.makeUnsafe(1);
      locks.set(key, lock);
      return lock.withPermit(work);
    });
};
