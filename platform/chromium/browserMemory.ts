import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';

interface Preferences {
  readonly autofill?: { readonly profile_enabled?: boolean };
  readonly credentials_enable_service?: boolean;
  readonly download_restrictions?: number;
  readonly history?: { readonly saving_disabled?: boolean };
}

/** Takes "Save as" from a window too, which would write down what its page shows and hides. */
const NO_DOWNLOADS = 3;

/** What a browser has written that was still allowed to keep a history. */
const HISTORY_FILES = ['History', 'Top Sites'];

export const CRASH_FOLDER = 'Crash Reports';

/**
 * Where a browser writes down the titles of its open pages, and the memory of crashed ones. No
 * preference forbids it.
 */
const FORBIDDEN_FOLDERS = [
  'Default/Sessions',
  'Default/Sessions_Encrypted',
  `${CRASH_FOLDER}/pending`,
  `${CRASH_FOLDER}/reports`,
];

/** Where it writes down the address of each page that has an icon, and with it the ids of plans. */
const ICON_FILE = 'Default/Favicons';

/**
 * Keeps the next browser of a profile from writing down what its pages show, which are clients'
 * names and figures, and from proposing in one client's fields what was typed for another.
 */
export function forbidRecords(profileFolder: string): void {
  for (const name of FORBIDDEN_FOLDERS) preventFolder(join(profileFolder, name));
  preventFile(join(profileFolder, ICON_FILE));
  disableMemory(join(profileFolder, 'Default'));
}

/** With a file of its name in the way, the browser goes on without the folder. */
function preventFolder(path: string): void {
  if (statSync(path, { throwIfNoEntry: false })?.isFile()) return;
  rmSync(path, { recursive: true, force: true });
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  writeFileSync(path, '', { mode: 0o600 });
}

/** An empty folder in its place the browser would remove. */
function preventFile(path: string): void {
  if (statSync(path, { throwIfNoEntry: false })?.isFile()) rmSync(path);
  mkdirSync(join(path, 'none'), { recursive: true, mode: 0o700 });
}

/** There is no switch for any of it: only the profile can say so. */
function disableMemory(folder: string): void {
  const file = join(folder, 'Preferences');
  const preferences = readPreferences(file);
  const forgetful: Preferences = {
    ...preferences,
    autofill: { ...preferences.autofill, profile_enabled: false },
    credentials_enable_service: false,
    download_restrictions: NO_DOWNLOADS,
    history: { ...preferences.history, saving_disabled: true },
  };
  if (isDeepStrictEqual(preferences, forgetful)) return;
  for (const name of HISTORY_FILES) rmSync(join(folder, name), { force: true });
  writeFileSync(file, JSON.stringify(forgetful), { mode: 0o600 });
}

export function readPreferences(file: string): Preferences {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // A new profile has none; unreadable ones the browser would drop as well.
    return {};
  }
}
