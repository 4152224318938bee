import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, realpathSync, renameSync, rmSync } from 'node:fs';
import { isAbsolute, join, relative, resolve } from 'node:path';

export const FALLBACK_UPDATER_CACHE_DIR_NAME = 'corvanta-kestrix-updater';
const PENDING_DIR_NAME = 'pending';
const QUARANTINE_PREFIX = 'quarantine-';
const PURGE_DELETE_ATTEMPTS = 3;

/** The functions with which a purge moves and deletes files. */
export interface CacheFileSystem {
  rename(from: string, to: string): void;
  rmRecursive(path: string): void;
}

const REAL_FILE_SYSTEM: CacheFileSystem = {
  rename: renameSync,
  rmRecursive: (path) => rmSync(path, { recursive: true, force: true }),
};

export interface PurgeResult {
  readonly purged: boolean;
  /** Whether files were moved aside but could not be deleted. The next start tries again. */
  readonly quarantineLeft: boolean;
  readonly reason?: 'outside-root' | 'missing' | 'failed';
}

/**
 * Returns the name of the folder in which the updater keeps its downloads, as its own configuration
 * gives it. Returns a default name if the configuration gives no safe one.
 */
export function readUpdaterCacheDirName(appUpdateYml: string | undefined): string {
  const [, value = ''] = /^updaterCacheDirName: *(\S+) *$/m.exec(appUpdateYml ?? '') ?? [];
  const name = value.replace(/^["']/, '').replace(/["']$/, '');
  return isSafeDirName(name) ? name : FALLBACK_UPDATER_CACHE_DIR_NAME;
}

export function resolveUpdaterCacheRoot(localAppDataDir: string, cacheDirName: string): string {
  const name = isSafeDirName(cacheDirName) ? cacheDirName : FALLBACK_UPDATER_CACHE_DIR_NAME;
  return join(resolve(localAppDataDir), name);
}

/**
 * Whether a name has only letters, digits, `_`, `-` and single dots, and no dot at its start. Such
 * a name cannot lead out of the parent folder.
 */
function isSafeDirName(name: string): boolean {
  return /^[\w-][\w.-]*$/.test(name) && !name.includes('..');
}

export function resolvePendingDir(cacheRoot: string): string {
  return join(cacheRoot, PENDING_DIR_NAME);
}

export function isPathInsideRoot(root: string, candidate: string): boolean {
  if (!isAbsolute(root) || !isAbsolute(candidate)) return false;
  // If the two paths are on different drives of Windows, `relative` returns an absolute path.
  const way = relative(root, candidate);
  return !isAbsolute(way) && !way.startsWith('..');
}

/**
 * Whether a path lies in a folder, after the symbolic links of both are resolved. Those of a path
 * that does not exist are not resolved.
 */
function isReallyInside(root: string, candidate: string): boolean {
  try {
    return isPathInsideRoot(realPathOf(root), realPathOf(candidate));
  } catch {
    return false;
  }
}

function realPathOf(path: string): string {
  return existsSync(path) ? realpathSync(path) : resolve(path);
}

export function pendingHasEntries(cacheRoot: string): boolean {
  const pending = resolvePendingDir(cacheRoot);
  return isReallyInside(cacheRoot, pending) && entriesOf(pending).length > 0;
}

/**
 * Deletes the updater's staged downloads. Their folder is renamed first, so that the updater never
 * finds it half empty, even if deleting fails.
 */
export function purgePending(
  cacheRoot: string,
  fileSystem: CacheFileSystem = REAL_FILE_SYSTEM,
): PurgeResult {
  const pending = resolvePendingDir(cacheRoot);
  const notPurged = { purged: false, quarantineLeft: false };
  if (!isReallyInside(cacheRoot, pending)) return { ...notPurged, reason: 'outside-root' };
  if (!existsSync(pending)) return { ...notPurged, reason: 'missing' };
  const quarantine = join(cacheRoot, `${QUARANTINE_PREFIX}${randomUUID()}`);
  try {
    fileSystem.rename(pending, quarantine);
  } catch {
    return { ...notPurged, reason: 'failed' };
  }
  try {
    mkdirSync(pending);
  } catch {
    // The staged downloads are moved aside, even if their folder could not be created again.
  }
  for (let attempt = 0; attempt < PURGE_DELETE_ATTEMPTS; attempt += 1) {
    if (removeQuarantine(cacheRoot, quarantine, fileSystem)) break;
  }
  return { purged: true, quarantineLeft: existsSync(quarantine) };
}

/** Removes what earlier purges moved aside and could not delete. */
export function retryQuarantineDeletion(
  cacheRoot: string,
  fileSystem: CacheFileSystem = REAL_FILE_SYSTEM,
): void {
  for (const name of entriesOf(cacheRoot)) {
    if (name.startsWith(QUARANTINE_PREFIX)) {
      removeQuarantine(cacheRoot, join(cacheRoot, name), fileSystem);
    }
  }
}

function removeQuarantine(
  cacheRoot: string,
  quarantine: string,
  fileSystem: CacheFileSystem,
): boolean {
  if (!isReallyInside(cacheRoot, quarantine)) return false;
  try {
    fileSystem.rmRecursive(quarantine);
    return true;
  } catch {
    return false;
  }
}

function entriesOf(folder: string): readonly string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
