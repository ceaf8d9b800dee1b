import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { launchOptions } from './test/chromium.mts';
import vite from './vite.config.mts';

// React's development build is many times slower than the one that users get.
process.env['NODE_ENV'] = 'production';

/** Measurements: they print ratios and pass or fail nothing. One file after the other, so that none disturbs the next. */
export default mergeConfig(
  vite,
  defineConfig({
    define: { __DEV__: 'false' },
    test: {
      fileParallelism: false,
      testTimeout: 60_000,
      disableConsoleIntercept: true,
      projects: [
        { extends: true, test: { name: 'bench-logic', include: ['{src,test}/**/*.bench.ts'] } },
        {
          extends: true,
          optimizeDeps: { force: true },
          test: {
            name: 'bench-views', // Vite caches what it bundles by this name
            setupFiles: 'test/countDrawn.ts', // before React
            include: ['src/**/*.bench.web.tsx'],
            sequence: { groupOrder: 1 }, // not at the same time as the others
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
