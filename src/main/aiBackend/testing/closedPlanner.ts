import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { leaveClosedPlanner } from './leaveClosedPlanner.ts';

/** Creates the files of a closed planner, and deletes them after the test. */
export async function closedPlanner() {
  const settings = mkdtempSync(join(tmpdir(), 'closed-planner-'));
  onTestFinished(() => rmSync(settings, { recursive: true, force: true, maxRetries: 5 }));
  return leaveClosedPlanner(settings);
}
