import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  DEFAULT_INACTIVITY_LOCK_MINUTES,
  type InactivityLockMinutes,
  isInactivityLockMinutes,
} from '#window-bridge/inactivityLockMinutes.ts';
import { replaceFileDurableSync } from '../files/durableFile.ts';

export function loadLockMinutes(userDataFolder: string): InactivityLockMinutes {
  try {
    const { minutes } = JSON.parse(readFileSync(settingFile(userDataFolder), 'utf8'));
    if (isInactivityLockMinutes(minutes)) return minutes;
  } catch {
    // No time was chosen yet, or the file cannot be read.
  }
  return DEFAULT_INACTIVITY_LOCK_MINUTES;
}

/** Returns whether the setting was stored. Otherwise it is lost at the next start. */
export function saveLockMinutes(userDataFolder: string, minutes: InactivityLockMinutes): boolean {
  try {
    replaceFileDurableSync(settingFile(userDataFolder), JSON.stringify({ minutes }));
    return true;
  } catch {
    return false;
  }
}

function settingFile(userDataFolder: string): string {
  return join(userDataFolder, 'inactivity-lock.json');
}
