import { useSyncExternalStore } from 'react';
import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { dispatchLibraryUpdated } from '../../library/libraryUpdated.ts';
import {
  FleetScanProvenanceMismatchError,
  FleetScanResumeSupersededError,
  runFleetScan,
} from './fleetScanDriver.ts';

/** The window's last run of a scan. It goes on when the user opens another screen. */
export interface FleetScanRun {
  /** The scan with everything that is known of it by now. */
  readonly session: ScanSession;
  readonly isRunning: boolean;
  /**
   * The time for the remaining households at the speed of this run, in milliseconds. Null until the
   * speed is known.
   */
  readonly msLeft: number | null;
  /**
   * Why the run did not complete the scan. Null if it did or still runs, or once the user has
   * closed the notice.
   */
  readonly notice: string | null;
  /** Whether the scan was completed, and the user has not been told yet. */
  readonly isNews: boolean;
}

let run: FleetScanRun | null = null;
let cancelling = new AbortController();
const listeners = new Set<() => void>();

/** The window's last run of a scan. Null before the first one. */
export function useFleetScanRun(): FleetScanRun | null {
  return useSyncExternalStore(subscribe, () => run);
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function change(changed: FleetScanRun): void {
  run = changed;
  for (const listener of listeners) listener();
}

/** Called once the user has seen the end of a run or its notice, so that neither is shown again. */
export function markFleetScanSeen(): void {
  if (run) change({ ...run, isNews: false, notice: null });
}

export const cancelFleetScan = (): void => cancelling.abort();

/** Starts or resumes a scan. Does nothing while a scan runs. */
export async function startFleetScan(
  session: ScanSession,
  { scans, onPowerState }: Pick<DesktopApi, 'scans' | 'onPowerState'>,
): Promise<void> {
  if (run?.isRunning) return;
  cancelling = new AbortController();
  const sleeping = new AbortController();
  const stopListening = onPowerState((state) => {
    if (state === 'suspend') sleeping.abort();
  });
  let current: FleetScanRun = {
    session,
    isRunning: true,
    msLeft: null,
    notice: null,
    isNews: false,
  };
  const tell = (changes: Partial<FleetScanRun>) => {
    current = { ...current, ...changes };
    change(current);
  };
  tell({});

  /**
   * The first household that was done in this run. The speed is measured from there on, because the
   * workers were still starting before.
   */
  let first: { readonly count: number; readonly at: number } | null = null;
  const takeProgress = (now: ScanSession) => {
    const { entryCount, selection } = now;
    const at = performance.now();
    if (entryCount > current.session.entryCount) first ??= { count: entryCount, at };
    const done = first ? entryCount - first.count : 0;
    const msEach = first && done >= SPEED_SHOWS_AFTER ? (at - first.at) / done : null;
    const msLeft = msEach === null ? null : msEach * (selection.length - entryCount);
    tell({ session: now, msLeft });
  };
  const ending = await runFleetScan({
    sessionId: session.id,
    deps: scans,
    signal: cancelling.signal,
    suspendSignal: sleeping.signal,
    onProgress: takeProgress,
  }).then(
    ({ status }) => (status === 'running' ? { notice: PAUSED } : { isNews: true }),
    (error) => ({ notice: noticeOf(error) }),
  );
  stopListening();
  tell({ ...ending, isRunning: false });
  // Makes the review queue show the new findings, because the user may have opened it already.
  dispatchLibraryUpdated();
}

/**
 * The speed is measured over this many households before the remaining time is shown. The value is
 * a choice.
 */
const SPEED_SHOWS_AFTER = 10;

const PAUSED = 'Scan paused while the device slept. Resume when the device is ready.';

function noticeOf(error: unknown): string {
  if (error instanceof FleetScanResumeSupersededError) {
    return 'This scan was created under a different engine or projection year. Start a fresh scan — the previous session was marked superseded.';
  }
  if (error instanceof FleetScanProvenanceMismatchError) {
    return 'The rules year changed mid-run (engine or projection start year). This session was cancelled. Start a fresh scan to continue under the current rules.';
  }
  if (error instanceof DOMException && error.name === 'AbortError') {
    return 'Scan cancelled. Committed household results were kept.';
  }
  return 'The scan stopped unexpectedly. Committed results were kept when possible.';
}
