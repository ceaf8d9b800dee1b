import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { launchOptions } from './test/chromium.mts';
import vite from './vite.config.mts';

// React's production build, which users get, is many times faster than its development build.
process.env['NODE_ENV'] = 'production';

/** Benchmarks print ratios and never fail. They run one file at a time, so that they do not slow each other down. */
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
            name: 'bench-views', // not "views" as in the tests, because Vite caches dependencies under this name
            setupFiles: 'test/countRenders.ts', // must run before React is loaded
            include: ['src/**/*.bench.web.tsx'],
            sequence: { groupOrder: 1 }, // runs after the other project, not at the same time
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
