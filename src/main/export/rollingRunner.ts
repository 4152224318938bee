export const AUTO_BACKUP_DEBOUNCE_MS = 10_000;
/** Writing a large library again after each pause would wear disk and battery all day. */
const REST_PER_EXPORT_TIME = 100;
/** An export during which the computer slept seems to have taken that long. */
const LONGEST_REST_MS = 60 * 60 * 1000;

interface RollingBackupDeps {
  /** Whether the library holds what no backup has, and may be backed up now. */
  isDue(): boolean;
  runExport(): Promise<void>;
  /** Hears why it could not be decided, or why an export did not even fail as it should. */
  onTickError(error: unknown): void;
}

/**
 * Runs an export once nobody has written for a while, and never two at once. It also looks by itself:
 * some changes are not told to it, and an export that failed is due again. The longer one took, the
 * longer it lets the next one wait.
 */
export function createRollingBackupRunner({ isDue, runExport, onTickError }: RollingBackupDeps) {
  let pause: NodeJS.Timeout | null = null;
  let rest: NodeJS.Timeout | null = null;
  let inFlight = false;
  let isDirty = false;

  function noteWrite(): void {
    if (inFlight) {
      isDirty = true;
      return;
    }
    if (pause) clearTimeout(pause);
    pause = setTimeout(exportIfDue, AUTO_BACKUP_DEBOUNCE_MS).unref();
  }

  async function exportIfDue(): Promise<void> {
    pause = null;
    if (rest || !isDueNow()) return;
    inFlight = true;
    isDirty = false;
    const startedAt = performance.now();
    await runExport().catch(onTickError);
    const restMs = REST_PER_EXPORT_TIME * (performance.now() - startedAt);
    rest = setTimeout(endRest, Math.min(restMs, LONGEST_REST_MS)).unref();
    inFlight = false;
    if (isDirty) noteWrite();
  }

  function endRest(): void {
    rest = null;
  }

  /** Never puts off an export that somebody's last change has already brought on its way. */
  function catchUp(): void {
    if (!pause && !inFlight && isDueNow()) noteWrite();
  }

  function isDueNow(): boolean {
    try {
      return isDue();
    } catch (error) {
      onTickError(error);
      return false;
    }
  }

  const poll = setInterval(catchUp, AUTO_BACKUP_DEBOUNCE_MS).unref();
  return {
    noteWrite,
    catchUp,
    dispose(): void {
      clearInterval(poll);
      if (pause) clearTimeout(pause);
      if (rest) clearTimeout(rest);
    },
  };
}
