import { Effect, Semaphore } from '../effect';

/** Does one thing after the other, as far as they have the same key. */
export const makeTurns = <K>() => {
  const turns = new Map<K, Semaphore.Semaphore>();
  return <A, E>(key: K, work: Effect.Effect<A, E>): Effect.Effect<A, E> =>
    Effect.suspend(() => {
      const turn = turns.get(key) ?? Semaphore.makeUnsafe(1);
      turns.set(key, turn);
      return turn.withPermit(work);
    });
};
