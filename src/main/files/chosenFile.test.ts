import { spawnSync } from 'node:child_process';
import {
  chmodSync,
  chownSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import * as fileSystem from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { writeChosenFile } from './chosenFile.ts';
import { withEachCallFailing } from './testing/failingDisk.ts';

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'chosen-file-'));
  path = join(folder, 'plan.json');
  writeFileSync(path, 'the old plan');
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Root may write to every file and change its owner. */
const isRoot = process.geteuid?.() === 0;

test('a save that fails leaves the old file or the new one, and nothing beside it', async () => {
  await withEachCallFailing(
    { plan: 'old' },
    (disk) => writeChosenFile(disk.pathOf('plan'), 'new', disk.promises),
    (disk, answer) => {
      const isSaved = answer.status === 'fulfilled' && answer.value.ok;
      expect(disk.mayHold('plan')).toMatch(isSaved ? /^new$/ : /^(new|old|new or old)$/);
      expect(readdirSync(disk.folder)).toEqual(['plan']);
    },
  );
});

test('removes the copies of killed programs, and keeps those of running ones', async () => {
  const hanging = { ...fileSystem, rename: () => new Promise<never>(() => {}) };
  void writeChosenFile(path, 'the new plan', hanging);
  const copy = await vi.waitFor(() => {
    const found = readdirSync(folder).find((name) => name.includes(`-${process.pid}-`));
    return found ?? expect.fail('nothing is being saved yet');
  }, 20_000);
  const copyOf = (pid: number) => copy.replace(`-${process.pid}-`, `-${pid}-`);
  const killed = spawnSync('true').pid;
  for (const pid of [killed, process.ppid]) writeFileSync(join(folder, copyOf(pid)), 'a plan');

  expect(await writeChosenFile(join(folder, 'other.json'), 'a plan')).toMatchObject({ ok: true });
  const kept = [copy, copyOf(process.ppid), 'other.json', 'plan.json'];
  expect(readdirSync(folder).sort()).toEqual(kept.sort());
});

test('a disk that does not answer holds up no save to another one', async () => {
  const open = () => new Promise<never>(() => {});
  void writeChosenFile(join(folder, 'hangs.json'), 'a plan', { ...fileSystem, open });
  expect(await writeChosenFile(path, 'the new plan')).toMatchObject({ ok: true });
});

test.skipIf(process.platform === 'win32')('keeps a link, and who may use the file', async () => {
  const link = join(folder, 'link.json');
  symlinkSync(path, link);
  if (isRoot) chownSync(path, 1, 2);
  // 0o600: only the owner may read and write. 0o664: a group may write, too.
  for (const mode of [0o600, 0o664]) {
    chmodSync(path, mode);
    const { uid, gid } = statSync(path);
    const content = `the new plan for ${mode}`;
    expect(await writeChosenFile(link, content)).toEqual({
      ok: true,
      path: link,
      name: 'link.json',
    });
    expect(readFileSync(path, 'utf8')).toBe(content);
    expect(statSync(path)).toMatchObject({ uid, gid, mode: 0o100000 + mode });
  }
});

test.skipIf(process.platform === 'win32')('a file that may not be changed stays', async () => {
  chmodSync(folder, 0o777);
  chmodSync(path, 0o444);
  if (isRoot) process.seteuid?.('nobody');
  const answer = await writeChosenFile(path, 'the new plan');
  if (isRoot) process.seteuid?.(0);
  expect(answer).toEqual({ ok: false, reason: 'write_error' });
  expect(readFileSync(path, 'utf8')).toBe('the old plan');
});
