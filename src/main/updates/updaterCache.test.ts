/*
 * Runs the cache functions against real folders on disk. Each test starts with a temporary cache
 * whose pending folder holds one staged file, and the whole folder is deleted afterwards. The
 * purge tests pass their own rename and delete functions to make one step fail, then look at which
 * folders are left. The name and path rules are checked from tables.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  FALLBACK_UPDATER_CACHE_DIR_NAME,
  isPathInsideRoot,
  pendingHasEntries,
  purgePending,
  readUpdaterCacheDirName,
  resolvePendingDir,
  resolveUpdaterCacheRoot,
  retryQuarantineDeletion,
} from './updaterCache.ts';

let folder: string;
let root: string;
let pending: string;
beforeEach(() => {
  // On some systems the temporary folder is itself reached through a symbolic link, so its real
  // path is used from the start.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'updater-cache-')));
  root = join(folder, 'cache');
  pending = resolvePendingDir(root);
  mkdirSync(pending, { recursive: true });
  writeFileSync(join(pending, 'setup.exe'), 'x');
});
afterEach(() => rmSync(folder, { recursive: true }));

// The pattern allows blanks after the value, and the quotes are stripped afterwards. `a b` does
// not match at all, because the value must be one run without blanks, while `../../Documents`
// matches and then fails the name check.
test.each([
  ['updaterCacheDirName: kestrix-updater', 'kestrix-updater'],
  ['owner: x\nupdaterCacheDirName: "kestrix"  \nchannel: y', 'kestrix'],
  ["updaterCacheDirName: '../../Documents'", FALLBACK_UPDATER_CACHE_DIR_NAME],
  ['updaterCacheDirName: a b', FALLBACK_UPDATER_CACHE_DIR_NAME],
  ['updaterCacheDirName: ..', FALLBACK_UPDATER_CACHE_DIR_NAME],
  [undefined, FALLBACK_UPDATER_CACHE_DIR_NAME],
])('%j names the folder %s', (configuration, name) => {
  expect(readUpdaterCacheDirName(configuration)).toBe(name);
  expect(resolveUpdaterCacheRoot('/data', name)).toBe(`/data/${name}`);
});

// What decides is the relative path. `/cache/../cache2` gives `../cache2`, and `..hidden` is
// refused as well because it starts with two dots. The last row is refused before that, as it is
// not absolute.
test.each([
  ['/cache', '/cache', true],
  ['/cache', '/cache/pending/setup.exe', true],
  ['/cache', '/cache/../cache2', false],
  ['/cache', '/cache/..hidden', false],
  ['/cache', '/cachet/x', false],
  ['/cache', 'cache/x', false],
])('in %s lies %s: %s', (outer, path, isInside) => {
  expect(isPathInsideRoot(outer, path)).toBe(isInside);
});

test('what is staged goes, and the updater finds an empty folder', () => {
  expect(pendingHasEntries(root)).toBe(true);
  expect(purgePending(root)).toEqual({ purged: true, quarantineLeft: false });
  expect(readdirSync(root)).toEqual(['pending']);
  expect(pendingHasEntries(root)).toBe(false);
  rmSync(pending, { recursive: true });
  expect(purgePending(root)).toMatchObject({ purged: false, reason: 'missing' });
});

test('what resists is out of the updater’s sight, and goes at the next start', () => {
  const refuse = () => {
    throw new Error('EBUSY');
  };
  // When the rename fails, nothing has moved, so the staged file is still in the pending folder.
  expect(purgePending(root, { rename: refuse, rmRecursive: refuse })).toMatchObject({
    purged: false,
    reason: 'failed',
  });
  expect(pendingHasEntries(root)).toBe(true);
  // Here the rename works and every attempt to delete fails. The files stay in a quarantine folder
  // beside a new, empty pending folder.
  expect(purgePending(root, { rename: renameSync, rmRecursive: refuse })).toEqual({
    purged: true,
    quarantineLeft: true,
  });
  expect(pendingHasEntries(root)).toBe(false);
  retryQuarantineDeletion(root);
  expect(readdirSync(root)).toEqual(['pending']);
});

test('a link out of the cache leads to nothing', () => {
  const outside = join(folder, 'documents');
  mkdirSync(outside);
  writeFileSync(join(outside, 'letter'), 'x');
  rmSync(pending, { recursive: true });
  // The pending path still looks as if it lay in the cache, but its real path is the documents
  // folder beside it.
  symlinkSync(outside, pending);
  expect(purgePending(root)).toMatchObject({ purged: false, reason: 'outside-root' });
  expect(pendingHasEntries(root)).toBe(false);
  // The link carries the quarantine prefix but resolves to a place outside the cache, so it is
  // passed over. The real folder next to it is still deleted.
  symlinkSync(outside, join(root, 'quarantine-1'));
  mkdirSync(join(root, 'quarantine-2'));
  retryQuarantineDeletion(root);
  expect(existsSync(join(outside, 'letter'))).toBe(true);
  expect(existsSync(join(root, 'quarantine-2'))).toBe(false);
});
