/*
 * Checks the list of recent plan files, which is stored in the user's folder, and the grants that
 * allow saving without a dialog. Loading the list again from the same folder stands for the next
 * start of the program. The granted paths need not exist, and the platform is an argument, so the
 * rules of both systems can be tested on either.
 */
import { linkSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { loadRecentFiles } from './recentFiles.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'recent-files-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const entry = (name: string) => ({
  path: `/plans/${name}`,
  name,
  openedAtIso: '2026-03-05T10:00:00.000Z',
});
const twelve = Array.from({ length: 12 }, (_, index) => entry(`${index}.json`));

// Twelve entries are cut to the first ten. One entry without its name and time discards the whole
// list, also the valid entry before it, and so does an object in place of the array.
test.each([
  [twelve, 10],
  [[entry('a.json'), { path: '/plans/b.json' }], 0],
  [{ 0: entry('a.json') }, 0],
])('a stored list is read up to its limit, and whole or not at all', (stored, length) => {
  writeFileSync(join(folder, 'recent-plan-files.json'), JSON.stringify(stored));
  const recent = loadRecentFiles(folder, 'linux');
  expect(recent.list()).toEqual(twelve.slice(0, length));
  expect(recent.isGranted('/plans/9.json')).toBe(length === 10);
  expect(recent.isGranted('/plans/10.json')).toBe(false);
});

test('keeps the ten newest, each path once, and what was granted for the whole run', () => {
  const recent = loadRecentFiles(folder, 'linux');
  // After the twelve, the list holds 11 down to 2. Granting 11 again changes nothing, and 3 then
  // moves from its place to the front, without a second entry.
  for (const { path, name } of [...twelve, entry('11.json'), entry('3.json')]) {
    recent.grant(path, name);
  }
  const names = recent.list().map(({ name }) => name);
  expect(names).toEqual([3, 11, 10, 9, 8, 7, 6, 5, 4, 2].map((index) => `${index}.json`));
  // `0.json` has dropped off the list, but its grant lasts as long as the program runs.
  expect(recent.isGranted('/plans/0.json')).toBe(true);
  expect(loadRecentFiles(folder, 'linux').list()).toEqual(recent.list());
});

test('a full disk leaves the older list whole, but not one that was cleared', () => {
  const recent = loadRecentFiles(folder, 'linux');
  recent.grant('/plans/a.json', 'a.json');
  const file = join(folder, 'recent-plan-files.json');
  const sameFile = join(folder, 'same-file');
  // A second name for the same data on the disk. Writing in place would change what both names
  // show, while replacing the file leaves the older list readable here.
  linkSync(file, sameFile);
  const older = readFileSync(file, 'utf8');
  recent.grant('/plans/b.json', 'b.json');
  expect(readFileSync(sameFile, 'utf8')).toBe(older);
  expect(loadRecentFiles(folder, 'linux').list()).toEqual(recent.list());

  // This folder prevents any writing. A cleared list must be gone all the same.
  mkdirSync(`${file}.tmp`);
  recent.clear();
  expect(loadRecentFiles(folder, 'linux').list()).toEqual([]);
});

test.each([
  ['win32', ['C:\\PLANS\\a.json'], true],
  ['linux', ['C:\\PLANS\\a.json', 'C:\\Plans\\A.json'], false],
] as const)(
  'on %s, letter case decides whether two paths are one file',
  (platform, paths, isSame) => {
    const recent = loadRecentFiles(folder, platform);
    recent.grant('C:\\Plans\\A.json', 'A.json');
    expect(recent.isGranted('C:\\PLANS\\a.json')).toBe(isSame);
    // Where case does not count, the entry is replaced and takes the newer spelling. Elsewhere a
    // second entry goes in front.
    recent.grant('C:\\PLANS\\a.json', 'a.json');
    expect(recent.list().map(({ path }) => path)).toEqual(paths);
  },
);
