/**
 * The channel on which a window's bridge script asks for the `InactivityLockSnapshot`, and blocks
 * until it is there.
 */
export const INITIAL_LOCKED_CHANNEL = 'desktop:inactivity-lock:get-locked-sync';
/** The channel on which the page reports that it is covered by the lock. */
export const LOCK_APPLIED_CHANNEL = 'desktop:inactivity-lock:applied-ack';

export interface InactivityLockSnapshot {
  readonly locked: boolean;
  /** Goes up with every change of the lock. */
  readonly generation: number;
}

const ARGUMENT_START = '--zq-inactivity-locked=';

/**
 * Returns the argument that tells a new page whether to start locked. It is used only if the page
 * cannot ask the desktop process.
 */
export function lockBootArgument(locked: boolean): string {
  return `${ARGUMENT_START}${locked ? 1 : 0}`;
}

/**
 * Whether a page starts locked: according to the desktop process, or if that does not answer, to
 * the arguments with which the window was created.
 */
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
