import { Effect, Semaphore } from '../effect';

/** Returns a function that runs work with the same key one after the other. Other keys do not wait. */
export const makeKeyedLock = <K>() => {
  const locks = new Map<K, Semaphore.Semaphore>();
  return <A, E>(key: K, work: Effect.Effect<A, E>): Effect.Effect<A, E> =>
    Effect.suspend(() => {
      const turn = locks.get(key) ?? Semaphore.makeUnsafe(1);
      locks.set(key, turn);
      return turn.withPermit(work);
    });
};
