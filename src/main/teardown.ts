import type { LogCrashEvent } from './log/crashLog.ts';

interface TeardownStep {
  readonly name: string;
  readonly run: () => void;
}

const steps: TeardownStep[] = [];
let hasRun = false;

/** Registers what must be closed when the program ends. `run` must be synchronous. */
export function registerTeardown(name: string, run: () => void): void {
  steps.push({ name, run });
}

/** Runs all registered steps once, the newest first. A step that fails does not stop the others. */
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
    // The other steps still have to run.
  }
}
