import { test } from 'vitest';

const median = (times: readonly number[]) => [...times].sort((a, b) => a - b)[times.length >> 1]!;
const measureMs = async (work: () => unknown) => {
  const start = performance.now();
  const result = await work();
  return typeof result === 'number' ? result : performance.now() - start;
};

interface Options {
  readonly rounds?: number;
  /** Runs before each measurement. Its time does not count. */
  readonly before?: () => Promise<unknown>;
}

/**
 * Measures `ours` and `other` alternately after a warm-up, and prints the ratio of their median times. `other` should
 * be the simplest code that does the same. If a function returns a number, that number is used as its time (ms).
 */
export const compareTimes = (title: string, ours: () => unknown, other: () => unknown, options: Options = {}) =>
  test(title, async () => {
    const { rounds = 40, before } = options;
    const times = { ours: [] as number[], other: [] as number[] };
    for (let round = -Math.ceil(rounds / 4); round < rounds; round++) {
      await before?.();
      const first = await measureMs(ours);
      await before?.();
      const second = await measureMs(other);
      if (round < 0) continue;
      times.ours.push(first);
      times.other.push(second);
    }
    const [a, b] = [median(times.ours), median(times.other)];
    console.log(`${title}: ${(a / b).toFixed(2)} (${a.toFixed(2)} ms to ${b.toFixed(2)} ms)`);
  });
