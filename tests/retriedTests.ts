import type { Reporter, TestCase } from 'vitest/node';

/** Prints why a test failed that passed on its second run: the usual report leaves it out. */
export const retriedTests: Reporter = {
  onTestCaseResult(test: TestCase) {
    const { state, errors = [] } = test.result();
    if (state !== 'passed') return;
    for (const { message, stack } of errors) {
      console.error(`Passed only when run again: ${test.fullName}\n${stack ?? message}\n`);
    }
  },
};
