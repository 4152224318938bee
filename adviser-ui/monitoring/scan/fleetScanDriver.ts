import {
  cleanScanEntryResult,
  type ScanEnding,
  type ScanEntryResult,
  type ScanSession,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { fleetScanWorkerCount, PersistentFleetWorkerPool } from './fleetWorkerPool.ts';
import { screenHousehold } from './screenHousehold.ts';

export type FleetScanDeps = Pick<
  DesktopApi['scans'],
  'claim' | 'complete' | 'recordEntry' | 'loadPlanSnapshotForScan'
>;

interface FleetScanOptions {
  readonly sessionId: string;
  readonly deps: FleetScanDeps;
  /** Cancels the scan for good. What was screened stays. */
  readonly signal: AbortSignal;
  /** Ends this run only: a later one goes on where it stopped. */
  readonly suspendSignal: AbortSignal;
  /**
   * Called when the run has begun and after each change of the scan, with everything that is known
   * of the scan.
   */
  readonly onProgress: (session: ScanSession) => void;
  readonly pool?: Pick<PersistentFleetWorkerPool, 'execute' | 'terminate'>;
}

/** How long the screenings in progress may continue after a stop. */
const FLEET_SCAN_STOP_DRAIN_MS = 2_000;

/** The scan was started with another engine version or in another year, so it cannot be resumed. */
export class FleetScanResumeSupersededError extends Error {
  override readonly name = 'FleetScanResumeSupersededError';
}

/** The engine version or the year changed while the scan ran, so the scan cannot go on. */
export class FleetScanProvenanceMismatchError extends Error {
  override readonly name = 'FleetScanProvenanceMismatchError';
}

/**
 * Screens the households of a scan that have no entry yet. Results are stored one by one, so that
 * they stay if the run ends early. Rejects with an `AbortError` if the scan is cancelled, and with
 * other errors if it cannot go on. If the run is only suspended, returns the scan, which is still
 * `running`.
 */
export async function runFleetScan({
  sessionId,
  deps,
  signal,
  suspendSignal,
  onProgress,
  pool = new PersistentFleetWorkerPool(),
}: FleetScanOptions): Promise<ScanSession> {
  const claimed = await deps.claim(sessionId);
  if (!claimed.ok) throw new Error(`claim failed: ${claimed.reason}`);
  const { runToken } = claimed.value;
  let { session } = claimed.value;
  onProgress(session);

  const adopt = (next: ScanSession) => {
    session = { ...next, entries: { ...session.entries, ...next.entries } };
    onProgress(session);
  };
  const end = async (ending: ScanEnding) => {
    const ended = await deps.complete(sessionId, runToken, ending);
    if (ended.ok) adopt(ended.value);
    return ended;
  };
  const commit = async (result: ScanEntryResult) => {
    const recorded = await deps.recordEntry(sessionId, runToken, result);
    if (recorded.ok) {
      const entry = cleanScanEntryResult(result);
      return adopt({ ...recorded.value, entries: entry ? { [result.clientId]: entry } : {} });
    }
    if (recorded.reason !== 'provenance_mismatch') {
      throw new Error(`recordEntry failed: ${recorded.reason}`);
    }
    await end('cancelled');
    throw new FleetScanProvenanceMismatchError(sessionId);
  };

  if (
    session.engineVersion !== ENGINE_VERSION ||
    session.projectionStartYear !== new Date().getFullYear()
  ) {
    await end('superseded');
    throw new FleetScanResumeSupersededError(sessionId);
  }

  const stop = AbortSignal.any([signal, suspendSignal]);
  const work = new AbortController();
  const isEnding = () => stop.aborted || work.signal.aborted;
  let drain: ReturnType<typeof setTimeout> | undefined;
  stop.addEventListener(
    'abort',
    () => {
      drain = setTimeout(() => work.abort(), FLEET_SCAN_STOP_DRAIN_MS);
    },
    // Removes the listener after the run. Otherwise it would keep all results of the scan in
    // memory.
    { signal: work.signal },
  );
  const screenPlan = (planJson: string) => pool.execute(planJson, work.signal);

  const { entries } = session;
  const waiting = session.selection.filter((id) => !Object.hasOwn(entries, id)).values();
  let commits = Promise.resolve();
  const screenOneAfterAnother = async () => {
    // While the last household's result is being stored, the worker already screens the next
    // household.
    let last = commits;
    while (!isEnding()) {
      const { value: clientId } = waiting.next();
      if (clientId === undefined) break;
      const result = await screenHousehold(clientId, deps, screenPlan);
      await last;
      // A screening may have failed because the run is ending, or because the machine went to
      // sleep. Its result is not stored, so that the next run screens the household again.
      if (isEnding() && result.status !== 'ok') break;
      last = commits.then(() => commit(result));
      commits = last;
      // If storing fails, `await last` may throw only later. Until then, this line keeps the
      // failure from counting as an unhandled rejection.
      last.catch(() => {});
    }
    await last;
  };

  try {
    const workerCount = fleetScanWorkerCount(navigator.hardwareConcurrency);
    await Promise.all(Array.from({ length: workerCount }, screenOneAfterAnother));
  } catch (error) {
    // The machine's sleep can break many things, so the run then counts as paused. But only a scan
    // that is still open can be resumed.
    const isAsleep = suspendSignal.aborted && !signal.aborted;
    if (isAsleep && session.status === 'running') return session;
    throw error;
  } finally {
    clearTimeout(drain);
    work.abort();
    pool.terminate();
  }
  if (signal.aborted) {
    await end('cancelled');
    signal.throwIfAborted();
  }
  if (suspendSignal.aborted) return session;
  const completed = await end('completed');
  if (!completed.ok) throw new Error(`complete failed: ${completed.reason}`);
  return session;
}
