import { z } from 'zod';
import { type ApiOf, event, request } from './channelTable.ts';
import { INACTIVITY_LOCK_MINUTES, type InactivityLockMinutes } from './inactivityLockMinutes.ts';

/** The methods that every window needs to show the lock. */
export const windowLockChannels = {
  getLocked: request('desktop:inactivity-lock:get-locked').answers<boolean>(),
  unlock: request('desktop:inactivity-lock:unlock').answers<void>(),
  onLockChanged: event<boolean>('desktop:inactivity-lock:changed'),
};

/** The lock that covers every window after a time without input. */
export const inactivityLockChannels = {
  ...windowLockChannels,
  getSetting: request('desktop:inactivity-lock:get-setting').answers<InactivityLockMinutes>(),
  setSetting: request(
    'desktop:inactivity-lock:set-setting',
    z.literal(INACTIVITY_LOCK_MINUTES, 'inactivity-lock: invalid setting'),
  ).answers<InactivityLockSetResult>(),
};

export interface InactivityLockSetResult {
  /** False if the setting could not be stored. It then holds only until the program ends. */
  readonly ok: boolean;
  readonly minutes: InactivityLockMinutes;
}

/**
 * The lock of a window. The bridge script adds the members that must exist before the page's first
 * script runs.
 */
export interface WindowLockApi extends ApiOf<typeof windowLockChannels> {
  readonly initialLocked: boolean;
  /**
   * Tells the desktop process that the page is covered by the lock, so that its window can be
   * shown.
   */
  ackLockApplied(): void;
}

export interface InactivityLockApi extends WindowLockApi, ApiOf<typeof inactivityLockChannels> {}
