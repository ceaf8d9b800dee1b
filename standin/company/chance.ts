import { v1 } from 'uuid';
import type { Id } from '../../src/core/Id';

/** Creates a seeded random generator, so that the sample company is the same at every start. */
export const makeChance = (seed: number) => {
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 0x1_0000_0000;
  };
  /** Returns a random integer from 0 to `end - 1`. */
  const below = (end: number) => Math.floor(next() * end);
  return {
    below,
    happens: (probability: number) => next() < probability,
    pick: <A>(from: readonly A[]): A => from[below(from.length)]!,
    id: <Kind extends string>(madeAt: number) =>
      v1({ msecs: Math.floor(madeAt), random: Uint8Array.from({ length: 16 }, () => below(256)) }) as Id<Kind>,
  };
};
export type Chance = ReturnType<typeof makeChance>;
