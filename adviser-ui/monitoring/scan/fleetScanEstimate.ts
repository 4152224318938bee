import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { fleetScanWorkerCount, PersistentFleetWorkerPool } from './fleetWorkerPool.ts';

/**
 * The least number of households in the sample, if there are so many. In a smaller sample, a single
 * unusual plan would count for too much.
 */
const SMALLEST_SAMPLE = 8;
/**
 * Storing a household's result is assumed to take this many times as long as reading its plan. The
 * true ratio depends on the disk.
 */
const READINGS_PER_RESULT = 3;

/**
 * Estimates how many milliseconds a scan of these clients would take. It screens a sample of them
 * with all workers at once, as the scan does. The time for the first half of the sample is not
 * projected onto the other clients, because the first plans of each worker are slow.
 */
export async function estimateFleetScan(
  clientIds: readonly string[],
  scans: Pick<DesktopApi['scans'], 'loadPlanSnapshotForScan'>,
  signal: AbortSignal,
): Promise<number> {
  const pool = new PersistentFleetWorkerPool();
  // The sample is small, because the user waits for the estimate.
  const sample = spreadOver(clientIds, Math.max(SMALLEST_SAMPLE, clientIds.length / 10));
  const plans: string[] = [];
  const screenAll = async (some: readonly string[]) => {
    const waiting = some.values();
    const screenOneAfterAnother = async () => {
      for (const planJson of waiting) {
        await pool.execute(planJson, signal).catch(() => signal.throwIfAborted());
      }
    };
    const workerCount = fleetScanWorkerCount(navigator.hardwareConcurrency);
    await Promise.all(Array.from({ length: workerCount }, screenOneAfterAnother));
  };
  try {
    const readingMs = await durationOf(async () => {
      for (const clientId of sample) {
        signal.throwIfAborted();
        const found = await scans.loadPlanSnapshotForScan(clientId).catch(() => null);
        if (found?.ok) plans.push(found.value.document);
      }
    });
    if (plans.length === 0) return readingMs;
    const half = Math.ceil(plans.length / 2);
    const warmUpMs = await durationOf(() => screenAll(plans.slice(0, half)));
    const screeningMs = await durationOf(() => screenAll(plans.slice(half)));
    // Workers and library work side by side, so the slower of them sets the pace.
    const msEach = Math.max(
      screeningMs / Math.max(1, plans.length - half),
      (readingMs / sample.length) * (1 + READINGS_PER_RESULT),
    );
    return warmUpMs + msEach * (clientIds.length - half);
  } finally {
    pool.terminate();
  }
}

/** Picks about `most` items at even distances, because neighbors in a list may be alike. */
function spreadOver<Item>(items: readonly Item[], most: number): readonly Item[] {
  const step = Math.max(1, items.length / most);
  return items.filter((_, place) => Math.floor(place / step) !== Math.floor((place - 1) / step));
}

async function durationOf(work: () => Promise<void>): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}
