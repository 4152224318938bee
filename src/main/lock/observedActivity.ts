const MS_PER_MINUTE = 60_000;

/**
 * Returns the latest time at which somebody is known to have used the machine. Null while the lock
 * is off. The time is remembered for `shouldLockOnResume`, because the machine may count its idle
 * time from zero again after a sleep. A remembered time in the future means that the clock was set
 * back, and counts as now.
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

/**
 * Whether to lock the windows when the machine wakes up or its screen is unlocked, because nobody
 * had used it for the chosen time.
 */
export function shouldLockOnResume(
  nowMs: number,
  lastObservedActiveMs: number | null,
  minutes: number,
): boolean {
  const awayMs = nowMs - (lastObservedActiveMs ?? nowMs);
  return Number.isFinite(awayMs) && isIdleFor(minutes, awayMs);
}
