import { test } from 'vitest';

const rounds = 40;
const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1]!;
const timed = async (work: () => unknown) => {
  const start = performance.now();
  await work();
  return performance.now() - start;
};

/**
 * Times two ways of doing a thing in turns, after both have warmed up, and prints what ours costs in terms of the other.
 * What has to happen before each does not count.
 */
export const compare = (title: string, ours: () => unknown, other: () => unknown, before = () => Promise.resolve()) =>
  test(title, async () => {
    const times = { ours: [] as number[], other: [] as number[] };
    for (let round = -10; round < rounds; round++) {
      await before();
      const first = await timed(ours);
      await before();
      const second = await timed(other);
      if (round < 0) continue;
      times.ours.push(first);
      times.other.push(second);
    }
    const [a, b] = [median(times.ours), median(times.other)];
    console.log(`${title}: ${(a / b).toFixed(2)} (${a.toFixed(2)} ms to ${b.toFixed(2)} ms)`);
  });

/** Prints how much memory the result of each takes. */
export const compareMemory = (title: string, ours: () => unknown, other: () => unknown) =>
  test(title, () => {
    const kept = (make: () => unknown) => {
      global.gc!();
      const before = process.memoryUsage().heapUsed;
      const result = make();
      global.gc!();
      return [process.memoryUsage().heapUsed - before, result] as const;
    };
    kept(ours); // what is only made once does not count
    const [a, b] = [kept(ours)[0] / 1024, kept(other)[0] / 1024];
    console.log(`${title}: ${(a / b).toFixed(2)} (${a.toFixed(0)} kB to ${b.toFixed(0)} kB)`);
  });
