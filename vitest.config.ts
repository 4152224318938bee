import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser, NO_BROWSER } from './platform/chromium/findBrowser.js';
import { retriedTests } from './tests/retriedTests.ts';

const executablePath = findBrowser();
if (executablePath === null) throw new Error(NO_BROWSER);

// Automatic checks run a failed test again, because a busy machine can make it fail. On a
// developer's machine, every failure shows.
const retry = process.env['CI'] ? 1 : 0;

/**
 * A proxy that does not exist. It keeps the browser from all servers except those on this computer,
 * for which it uses no proxy.
 */
const NO_WAY_OUT = ['--proxy-server=127.0.0.1:9'];

export default defineConfig({
  test: {
    reporters: ['default', retriedTests],
    projects: [
      {
        test: {
          name: 'node',
          include: [
            '{engine,report-model,archive-parser,platform,window-bridge,src,workers,planner-ui,adviser-ui,scripts,tests}/**/*.test.ts',
          ],
          environment: 'node',
          // Long enough for a busy machine, but a test that hangs still fails.
          testTimeout: 60_000,
          expect: { poll: { timeout: 20_000 } },
          retry,
        },
      },
      {
        extends: './vite.config.ts',
        root: '.',
        // Finds in advance which packages the tests import. Otherwise the page would reload during
        // a test whenever a new package is found.
        optimizeDeps: { entries: ['{planner-ui,adviser-ui}/**/*.test.tsx', 'workers/*.ts'] },
        test: {
          name: 'window',
          // Runs after the other tests, because beside them a single click can take seconds.
          sequence: { groupOrder: 1 },
          include: ['{planner-ui,adviser-ui}/**/*.test.tsx'],
          testTimeout: 120_000,
          // The default of one second is too short for a busy machine.
          expect: { poll: { timeout: 30_000 } },
          retry,
          browser: {
            enabled: true,
            headless: true,
            provider: playwright({ launchOptions: { executablePath, args: NO_WAY_OUT } }),
            instances: [{ browser: 'chromium' }],
            screenshotFailures: false,
          },
        },
      },
    ],
  },
});
