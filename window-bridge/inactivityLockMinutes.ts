/**
 * The choices for how long the machine can be unused before the windows are covered. 0 means never.
 */
export const INACTIVITY_LOCK_MINUTES = [0, 5, 15, 30, 60] as const;

export type InactivityLockMinutes = (typeof INACTIVITY_LOCK_MINUTES)[number];

export const DEFAULT_INACTIVITY_LOCK_MINUTES: InactivityLockMinutes = 15;

export function isInactivityLockMinutes(value: unknown): value is InactivityLockMinutes {
  return INACTIVITY_LOCK_MINUTES.some((minutes) => minutes === value);
}
