import { defineConfig, mergeConfig } from 'vitest/config';
import vite from './vite.config.mts';

/** Measurements: they print ratios and pass or fail nothing. One file after the other, so that none disturbs the next. */
export default mergeConfig(
  vite,
  defineConfig({
    test: {
      include: ['src/**/*.bench.ts'],
      fileParallelism: false,
      testTimeout: 60_000,
      disableConsoleIntercept: true,
    },
  }),
);
