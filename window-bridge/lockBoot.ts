/** Where the bridge script of a window asks, and waits for an `InactivityLockSnapshot`. */
export const INITIAL_LOCKED_CHANNEL = 'desktop:inactivity-lock:get-locked-sync';
/** Where it tells that the page shows the lock. */
export const LOCK_APPLIED_CHANNEL = 'desktop:inactivity-lock:applied-ack';

export interface InactivityLockSnapshot {
  readonly locked: boolean;
  /** Goes up with every change of the lock. */
  readonly generation: number;
}

const ARGUMENT_START = '--zq-inactivity-locked=';

/** Tells a new window's page of the lock in case it cannot ask. */
export function lockBootArgument(locked: boolean): string {
  return `${ARGUMENT_START}${locked ? 1 : 0}`;
}

/** Whether a page starts locked: as the desktop process says, else as its window was created. */
export function isLockedAtBoot(
  askDesktop: () => unknown,
  pageArguments: readonly string[],
): boolean {
  const answer = answerOf(askDesktop);
  if (isSnapshot(answer)) return answer.locked;
  if (typeof answer === 'boolean') return answer;
  const states = [lockBootArgument(false), lockBootArgument(true)];
  const last = pageArguments.findLast((argument) => states.includes(argument));
  return last === lockBootArgument(true);
}

function answerOf(askDesktop: () => unknown): unknown {
  try {
    return askDesktop();
  } catch {
    return undefined;
  }
}

function isSnapshot(answer: unknown): answer is InactivityLockSnapshot {
  if (typeof answer !== 'object' || answer === null) return false;
  const { locked, generation } = answer as Partial<InactivityLockSnapshot>;
  return typeof locked === 'boolean' && Number.isInteger(generation) && Number(generation) >= 0;
}
