import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { leaveClosedPlanner } from '#main/aiBackend/testing/leaveClosedPlanner.ts';
import { outsideApplication } from '#main/mcpHost/testing/outsideApplication.ts';

const STARTS = 11;

/**
 * Measures how long an AI application waits for answers about the library while the planner is
 * closed, in milliseconds.
 */
export async function aiAnswerTimes(): Promise<{
  /** From the start of the tool host to its first answer about the library. */
  readonly first: readonly number[];
  readonly later: readonly number[];
}> {
  const settings = mkdtempSync(join(tmpdir(), 'bench-ai-'));
  const { connect, endBackend } = outsideApplication(await leaveClosedPlanner(settings));
  const first: number[] = [];
  const later: number[] = [];
  try {
    for (let start = 0; start < STARTS; start += 1) {
      const startedAt = performance.now();
      const client = await connect('auto');
      await client.callTool({ name: 'list_library_clients' });
      const answeredAt = performance.now();
      await client.callTool({ name: 'list_library_clients' });
      first.push(answeredAt - startedAt);
      later.push(performance.now() - answeredAt);
      await client.close();
      endBackend();
      await wait(300);
    }
  } finally {
    rmSync(settings, { recursive: true, force: true, maxRetries: 5 });
  }
  return { first, later };
}
