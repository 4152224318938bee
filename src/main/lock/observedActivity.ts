const MS_PER_MINUTE = 60_000;

/**
 * The latest moment at which somebody is known to have used the machine; null while nobody asks.
 * The machine may count its idle time from zero again after a sleep, so an older moment stays until
 * a later one shows. One that lies ahead tells of a clock that was set back.
 */
export function recordObservedActivity(
  lastObservedActiveMs: number | null,
  idleSeconds: number,
  minutes: number,
  nowMs: number,
): number | null {
  if (minutes === 0) return null;
  return Math.max(Math.min(lastObservedActiveMs ?? 0, nowMs), nowMs - idleSeconds * 1000);
}

export function isIdleFor(minutes: number, idleMs: number): boolean {
  return minutes !== 0 && idleMs >= minutes * MS_PER_MINUTE;
}

/** Whether the machine comes back from a sleep or from its own lock after too long a time. */
export function shouldLockOnResume(
  nowMs: number,
  lastObservedActiveMs: number | null,
  minutes: number,
): boolean {
  const awayMs = nowMs - (lastObservedActiveMs ?? nowMs);
  return Number.isFinite(awayMs) && isIdleFor(minutes, awayMs);
}
