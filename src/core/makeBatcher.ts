import { Effect, Semaphore } from '../effect';

/** Returns a function that processes items in batches. Items that arrive while a batch is running form the next one. */
export const makeBatcher = <A, E>(work: (batch: readonly A[]) => Effect.Effect<unknown, E>) => {
  const lock = Semaphore.makeUnsafe(1);
  let waiting: A[] = [];
  const processBatch = Effect.suspend(() => {
    const batch = waiting;
    waiting = [];
    return batch.length > 0 ? Effect.asVoid(work(batch)) : Effect.void;
  });
  /** Completes when these items have been processed. */
  return (...things: readonly A[]): Effect.Effect<void, E> =>
    Effect.suspend(() => {
      waiting = [...waiting, ...things];
      return lock.withPermit(processBatch);
    });
};
