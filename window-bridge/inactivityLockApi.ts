import type { InactivityLockMinutes } from './inactivityLockMinutes.ts';

/** The lock that covers every window after a time without input. */
export interface InactivityLockApi extends WindowLockApi {
  getSetting(): Promise<InactivityLockMinutes>;
  setSetting(minutes: InactivityLockMinutes): Promise<InactivityLockSetResult>;
}

/** What every window needs to show the lock. */
export interface WindowLockApi {
  /** Known before the page's first script runs. */
  readonly initialLocked: boolean;
  getLocked(): Promise<boolean>;
  unlock(): Promise<void>;
  /** Tells that the page shows the lock, so that its window may be shown. */
  ackLockApplied(): void;
  onLockChanged(listener: (locked: boolean) => void): () => void;
}

export interface InactivityLockSetResult {
  /** False when the setting could not be stored: it then holds until the program ends. */
  readonly ok: boolean;
  readonly minutes: InactivityLockMinutes;
}

/** The lock as a window's bridge script learns it before its page runs. */
export interface InactivityLockSnapshot {
  readonly locked: boolean;
  /** Goes up with every change of the lock. */
  readonly generation: number;
}
