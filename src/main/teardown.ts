import type { LogCrashEvent } from './log/crashLog.ts';

interface TeardownStep {
  readonly name: string;
  readonly run: () => void;
}

const steps: TeardownStep[] = [];
let hasRun = false;

/** Adds what must be closed when the program ends. It has to finish before it returns. */
export function registerTeardown(name: string, run: () => void): void {
  steps.push({ name, run });
}

/** Closes everything once, the newest first; what fails keeps nothing else open. */
export function runTeardown(log?: LogCrashEvent): void {
  if (hasRun) return;
  hasRun = true;
  for (const { name, run } of steps.toReversed()) {
    try {
      run();
    } catch {
      reportFailure(name, log);
    }
  }
}

function reportFailure(name: string, log: LogCrashEvent | undefined): void {
  try {
    log?.('teardown-failed', { name });
  } catch {
    // The other steps matter more than the report.
  }
}
