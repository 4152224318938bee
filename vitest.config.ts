import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser, NO_BROWSER } from './platform/chromium/findBrowser.js';

const executablePath = findBrowser();
if (executablePath === null) throw new Error(NO_BROWSER);

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          include: [
            '{engine,archive-parser,platform,window-bridge,src,workers,scripts,tests}/**/*.test.ts',
          ],
          environment: 'node',
          // A test that hangs is found all the same, and one on a busy machine may finish.
          testTimeout: 30_000,
        },
      },
      {
        extends: './vite.config.ts',
        root: '.',
        // A package that is found only while tests run reloads the page under them.
        optimizeDeps: { entries: ['{planner-ui,adviser-ui}/**/*.test.tsx'] },
        test: {
          name: 'window',
          include: ['{planner-ui,adviser-ui}/**/*.test.tsx'],
          testTimeout: 60_000,
          browser: {
            enabled: true,
            headless: true,
            provider: playwright({ launchOptions: { executablePath } }),
            instances: [{ browser: 'chromium' }],
            screenshotFailures: false,
          },
        },
      },
    ],
  },
});
