import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';

interface Preferences {
  readonly autofill?: { readonly profile_enabled?: boolean };
  readonly credentials_enable_service?: boolean;
  readonly download_restrictions?: number;
  readonly history?: { readonly saving_disabled?: boolean };
}

/**
 * The value of `download_restrictions` that forbids all downloads. It also disables "Save as",
 * which would write a page to a file, including what the page hides.
 */
const NO_DOWNLOADS = 3;

/** Files of a browsing history that was stored before `saving_disabled` was set. */
const HISTORY_FILES = ['History', 'Top Sites'];

export const CRASH_FOLDER = 'Crash Reports';

/**
 * Folders in which a browser stores the titles of its open pages and the memory of crashed ones. No
 * preference prevents this.
 */
const FORBIDDEN_FOLDERS = [
  'Default/Sessions',
  'Default/Sessions_Encrypted',
  `${CRASH_FOLDER}/pending`,
  `${CRASH_FOLDER}/reports`,
];

/**
 * The file in which a browser stores the icons of pages with the pages' addresses, which can
 * contain the ids of plans.
 */
const ICON_FILE = 'Default/Favicons';

/**
 * Keeps the next browser of a profile from recording what its pages show, such as clients' names
 * and figures, and from proposing in one client's fields what was typed for another. Pages can
 * still store data themselves.
 */
export function forbidRecords(profileFolder: string): void {
  for (const name of FORBIDDEN_FOLDERS) preventFolder(join(profileFolder, name));
  preventFile(join(profileFolder, ICON_FILE));
  disableMemory(join(profileFolder, 'Default'));
}

/**
 * Puts a file in the folder's place, so that the browser cannot create the folder. The browser
 * works without the folder.
 */
function preventFolder(path: string): void {
  if (statSync(path, { throwIfNoEntry: false })?.isFile()) return;
  rmSync(path, { recursive: true, force: true });
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  writeFileSync(path, '', { mode: 0o600 });
}

/**
 * Puts a folder in the file's place, so that the browser cannot create the file. The folder must
 * not be empty, because the browser would remove an empty one.
 */
function preventFile(path: string): void {
  if (statSync(path, { throwIfNoEntry: false })?.isFile()) rmSync(path);
  mkdirSync(join(path, 'none'), { recursive: true, mode: 0o700 });
}

/**
 * Turns off history, downloads, saved passwords and form suggestions in the profile's preferences,
 * because the browser has no command-line switches for them.
 */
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
    // A new profile has no preferences yet, and the browser would discard unreadable ones too.
    return {};
  }
}
