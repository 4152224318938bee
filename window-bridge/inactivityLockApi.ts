/** The lock that covers every window after a time without input. */
export interface InactivityLockApi extends WindowLockApi {
  /** In minutes; 0 for never. */
  getSetting(): Promise<number>;
  setSetting(minutes: number): Promise<InactivityLockSetResult>;
}

/** What every window needs to show the lock. */
export interface WindowLockApi {
  /** Known before the page's first script runs. */
  readonly initialLocked: boolean;
  getLocked(): Promise<boolean>;
  unlock(): Promise<void>;
  /** Tells that the page shows the lock, so that its window may be shown. */
  ackLockApplied(generation: number): void;
  onLockChanged(listener: (locked: boolean) => void): () => void;
}

export interface InactivityLockSetResult {
  /** False when the setting could not be stored: it then holds until the program ends. */
  readonly ok: boolean;
  readonly minutes: number;
}

/** The lock as a window's bridge script learns it before its page runs. */
export interface InactivityLockSnapshot {
  readonly locked: boolean;
  readonly generation: number;
}
