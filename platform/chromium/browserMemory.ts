import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';

interface Preferences {
  readonly autofill?: { readonly profile_enabled?: boolean };
  readonly credentials_enable_service?: boolean;
  readonly download_restrictions?: number;
}

/** Takes "Save as" from a window too, which would write down what its page shows and hides. */
const NO_DOWNLOADS = 3;

/** What a browser writes down about the pages that it showed: their titles, and their fields as typed. */
const RECORDS = ['History', 'Sessions', 'Sessions_Encrypted'];

/**
 * Leaves no client's names and figures in the clear in a profile on which no browser runs: neither
 * what the last one wrote down, nor what the next one would propose in the fields of other clients.
 */
export function forgetTypedText(profileFolder: string): void {
  // Whoever has removed the whole profile wants none of it back.
  if (!existsSync(profileFolder)) return;
  const folder = join(profileFolder, 'Default');
  try {
    disableMemory(join(folder, 'Preferences'));
    for (const name of RECORDS) rmSync(join(folder, name), { recursive: true, force: true });
  } catch {
    // The browser of a killed run may still hold its files; the end of this run tries again.
  }
}

/** There is no switch for any of it: only the profile can say so. */
function disableMemory(file: string): void {
  const preferences = readPreferences(file);
  const forgetful: Preferences = {
    ...preferences,
    autofill: { ...preferences.autofill, profile_enabled: false },
    credentials_enable_service: false,
    download_restrictions: NO_DOWNLOADS,
  };
  if (isDeepStrictEqual(preferences, forgetful)) return;
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify(forgetful), { mode: 0o600 });
}

function readPreferences(file: string): Preferences {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // A new profile has none; unreadable ones the browser would drop as well.
    return {};
  }
}
