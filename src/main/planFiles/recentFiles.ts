import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import type { RecentPlanFile } from '#window-bridge/desktopApi.ts';
import { replaceFileDurableSync } from '../files/durableFile.ts';

export const RECENT_FILES_LIMIT = 10;

/**
 * The plan files that were opened or saved last, and the paths to which the window may save without
 * asking. A path that leaves the list may still be saved to until the program ends or somebody
 * clears the list.
 */
export interface RecentFiles {
  list(): RecentPlanFile[];
  has(path: string): boolean;
  isGranted(path: string): boolean;
  grant(path: string, name: string): void;
  remove(path: string): void;
  /** Empties the list. The window can then save to no path without asking. */
  clear(): void;
}

export function loadRecentFiles(userDataFolder: string, platform: NodeJS.Platform): RecentFiles {
  const file = join(userDataFolder, 'recent-plan-files.json');
  const keyOf = (path: string) => pathGrantKey(path, platform);
  let entries = readRecentFiles(file);
  const granted = new Set(entries.map(({ path }) => keyOf(path)));

  const replaceEntries = (next: readonly RecentPlanFile[]) => {
    entries = next.slice(0, RECENT_FILES_LIMIT);
    try {
      // The old list is deleted first: a full disk accepts no new one, but names that the user has
      // cleared must not stay there.
      if (entries.length === 0) rmSync(file, { force: true });
      replaceFileDurableSync(file, JSON.stringify(entries, null, 2));
    } catch {
      // If this fails, the next start may show an older list.
    }
  };
  const entriesWithout = (path: string) =>
    entries.filter((entry) => keyOf(entry.path) !== keyOf(path));

  return {
    list: () => entries.map((entry) => ({ ...entry })),
    has: (path) => entries.some((entry) => keyOf(entry.path) === keyOf(path)),
    isGranted: (path) => granted.has(keyOf(path)),
    grant(path, name) {
      granted.add(keyOf(path));
      const openedAtIso = new Date().toISOString();
      replaceEntries([{ path, name, openedAtIso }, ...entriesWithout(path)]);
    },
    remove: (path) => replaceEntries(entriesWithout(path)),
    clear() {
      granted.clear();
      replaceEntries([]);
    },
  };
}

/** Paths with the same key count as the same file. */
export function pathGrantKey(path: string, platform: NodeJS.Platform): string {
  return platform === 'win32' ? path.toLowerCase() : path;
}

function readRecentFiles(file: string): readonly RecentPlanFile[] {
  try {
    return parseRecentFiles(readFileSync(file, 'utf8'));
  } catch {
    return [];
  }
}

const RECENT_FILES = z.array(
  z.object({ path: z.string(), name: z.string(), openedAtIso: z.string() }),
);

/** Throws if a single entry is invalid, because then nothing in the file can be trusted. */
function parseRecentFiles(json: string): readonly RecentPlanFile[] {
  return RECENT_FILES.parse(JSON.parse(json)).slice(0, RECENT_FILES_LIMIT);
}
