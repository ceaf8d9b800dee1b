import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { launchOptions } from './test/chromium.mts';
import vite from './vite.config.mts';

/** Measurements: they print ratios and pass or fail nothing. One file after the other, so that none disturbs the next. */
export default mergeConfig(
  vite,
  defineConfig({
    test: {
      fileParallelism: false,
      testTimeout: 60_000,
      disableConsoleIntercept: true,
      projects: [
        { extends: true, test: { name: 'logic', include: ['src/**/*.bench.ts'], sequence: { groupOrder: 0 } } },
        {
          extends: true,
          optimizeDeps: { force: true },
          test: {
            name: 'views',
            include: ['src/**/*.bench.web.tsx'],
            sequence: { groupOrder: 1 },
            browser: {
              enabled: true,
              headless: true,
              provider: playwright({ launchOptions }),
              instances: [{ browser: 'chromium' }],
              viewport: { width: 800, height: 700 },
            },
          },
        },
      ],
    },
  }),
);
