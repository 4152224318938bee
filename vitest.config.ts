import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser, NO_BROWSER } from './platform/chromium/findBrowser.js';
import { retriedTests } from './tests/retriedTests.ts';

const executablePath = findBrowser();
if (executablePath === null) throw new Error(NO_BROWSER);

// A change is not turned away for a moment in which its machine was busy. Whoever writes a test sees each failure.
const retry = process.env['CI'] ? 1 : 0;

/** The browser reaches the tests' own server past this proxy, which is none, and nobody else. */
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
          // A test that hangs is found all the same, and one on a busy machine may finish.
          testTimeout: 60_000,
          expect: { poll: { timeout: 20_000 } },
          retry,
        },
      },
      {
        extends: './vite.config.ts',
        root: '.',
        // A package that is found only while tests run reloads the page under them.
        optimizeDeps: { entries: ['{planner-ui,adviser-ui}/**/*.test.tsx', 'workers/*.ts'] },
        test: {
          name: 'window',
          // After the others: beside them, one press of a button takes seconds.
          sequence: { groupOrder: 1 },
          include: ['{planner-ui,adviser-ui}/**/*.test.tsx'],
          testTimeout: 120_000,
          // What is polled is waited for like elements: one second, as usual, is what a busy machine takes to start.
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
