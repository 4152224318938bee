import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sampleArchive } from '#archive-parser/archive/testing/sampleArchive.ts';
import { backupFileName, rollingCompleteFileName } from './backupNames.ts';
import { listLocalBackups, loadLocalBackup, writeLibraryBackup } from './localBackups.ts';
import { pruneRollingBackups } from './rollingRetention.ts';

const ARCHIVE = sampleArchive();
const at = (day: number, hour = 12) => new Date(2026, 4, day, hour);
const archiveOf = (day: number, hour?: number) => rollingCompleteFileName(at(day, hour), 'id');
const jsonOf = (day: number, hour?: number) => backupFileName(at(day, hour));

function folderWith(files: Readonly<Record<string, string | Uint8Array>>): string {
  const folder = mkdtempSync(join(tmpdir(), 'retention-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  return folder;
}
const archives = (...names: string[]) => Object.fromEntries(names.map((name) => [name, ARCHIVE]));
const backups = (...names: string[]) =>
  Object.fromEntries(names.map((name) => [name, '{"plans":[]}']));

test.each([
  {
    what: 'the oldest go, of both kinds, and never the new one',
    files: {
      ...archives(archiveOf(1), archiveOf(3), archiveOf(5)),
      ...backups(jsonOf(2), jsonOf(4)),
    },
    newName: archiveOf(1),
    removed: [jsonOf(2), archiveOf(3)],
    outcome: { ok: true, code: null, unverified: 0 },
  },
  {
    what: 'a busy morning does not push out the days before',
    files: archives(archiveOf(1), archiveOf(2), archiveOf(3, 8), archiveOf(3, 9), archiveOf(3, 10)),
    newName: archiveOf(3, 10),
    removed: [archiveOf(3, 8), archiveOf(3, 9)],
    outcome: { ok: true, code: null, unverified: 0 },
  },
  {
    what: 'the archive of a day stays when a library backup came after it',
    files: {
      ...archives(archiveOf(1), archiveOf(2, 8), archiveOf(2, 9), archiveOf(3)),
      ...backups(jsonOf(2, 10)),
    },
    newName: archiveOf(3),
    removed: [archiveOf(1), archiveOf(2, 8)],
    outcome: { ok: true, code: null, unverified: 0 },
  },
  {
    what: 'what does not read back neither goes nor counts',
    files: {
      ...archives(archiveOf(3), archiveOf(4), archiveOf(5), archiveOf(6)),
      [archiveOf(1)]: ARCHIVE.subarray(1),
      [jsonOf(2)]: '[]',
      'kestrix-backup-of-may.zqcomplete': ARCHIVE,
    },
    newName: archiveOf(6),
    removed: [archiveOf(3)],
    outcome: { ok: false, code: 'retention_candidate_unverified', unverified: 2 },
  },
  {
    what: 'a library backup may have more bytes than letters',
    files: {
      ...archives(archiveOf(2), archiveOf(3), archiveOf(4)),
      [jsonOf(1)]: JSON.stringify({ plans: ['é'.repeat(6_000_000)] }),
    },
    newName: archiveOf(4),
    removed: [jsonOf(1)],
    outcome: { ok: true, code: null, unverified: 0 },
  },
  {
    what: 'library backups alone all stay',
    files: backups(jsonOf(1), jsonOf(2), jsonOf(3), jsonOf(4)),
    newName: jsonOf(4),
    removed: [],
    outcome: { ok: true, code: null, unverified: 0 },
  },
])('$what', ({ files, newName, removed, outcome }) => {
  const folder = folderWith(files);
  const verdicts = new Map<string, boolean>();
  const gone: string[] = [];
  const fail = (path: string) => {
    gone.push(path);
    throw new Error('in use');
  };
  if (removed.length > 0) {
    const { code } = pruneRollingBackups(folder, 1, newName, verdicts, fail);
    expect([code, gone.length]).toEqual(['retention_cleanup_failed', 1]);
  }
  expect(pruneRollingBackups(folder, 1, newName, verdicts)).toEqual({
    ...outcome,
    pruned: removed.length,
  });
  const left = new Set(readdirSync(folder));
  expect(
    Object.keys(files)
      .filter((name) => !left.has(name))
      .sort(),
  ).toEqual(removed.toSorted());
});

test('an archive is read again only once it has changed', () => {
  const folder = folderWith(archives(archiveOf(1), archiveOf(2)));
  const verdicts = new Map<string, boolean>();
  const prune = () => pruneRollingBackups(folder, 3, archiveOf(2), verdicts).unverified;
  expect(prune()).toBe(0);
  for (const state of verdicts.keys()) verdicts.set(state, false);
  expect(prune()).toBe(1);
  writeFileSync(join(folder, archiveOf(1)), ARCHIVE);
  expect(prune()).toBe(0);
});

test('library backups are written, listed and read, and the new one stays when the clock was set back', () => {
  const folder = folderWith({ ...backups(jsonOf(6), jsonOf(7), jsonOf(8)), 'letter.json': '{}' });
  const text = '{"plans":["Zoë"]}';
  expect(writeLibraryBackup(folder, text, at(5), 3)).toEqual({
    ok: true,
    value: join(folder, jsonOf(5)),
  });
  const listed = listLocalBackups(folder).map(({ token }) => token);
  expect(listed.sort()).toEqual([jsonOf(5), jsonOf(7), jsonOf(8)]);
  expect(loadLocalBackup(folder, jsonOf(5))).toEqual({ ok: true, value: text });
  for (const token of ['letter.json', `../${jsonOf(5)}`, jsonOf(6), null]) {
    expect(loadLocalBackup(folder, token)).toEqual({ ok: false, reason: 'not_found' });
  }
  expect(writeLibraryBackup(folder, '{', at(9), 3)).toMatchObject({ reason: 'invalid_input' });
  expect(writeLibraryBackup(folder, text, at(8), 3)).toMatchObject({ reason: 'storage_error' });
  expect(listLocalBackups(join(folder, 'nowhere'))).toEqual([]);
});
