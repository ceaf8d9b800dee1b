import { Effect, Semaphore } from '../effect';

/** Does the same work for many things at once: what comes while it is done for some makes up the next group. */
export const inGroups = <A, E>(work: (group: readonly A[]) => Effect.Effect<unknown, E>) => {
  const turn = Semaphore.makeUnsafe(1);
  let waiting: A[] = [];
  const next = Effect.suspend(() => {
    const group = waiting;
    waiting = [];
    return group.length > 0 ? Effect.asVoid(work(group)) : Effect.void;
  });
  /** Ends when the work is done for all of these. */
  return (...things: readonly A[]): Effect.Effect<void, E> =>
    Effect.suspend(() => {
      waiting = [...waiting, ...things];
      return turn.withPermit(next);
    });
};
