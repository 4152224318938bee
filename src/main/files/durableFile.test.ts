import * as realFileSystem from 'node:fs';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { FileHandle } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  type DurableFileSystem,
  moveFileDurable,
  replaceFileDurableSync,
  syncDirectory,
  syncDirectorySync,
} from './durableFile.ts';
import { withEachCallFailing } from './testing/failingDisk.ts';

test('a file is old or new, and never torn, whichever step of its replacement fails', async () => {
  await withEachCallFailing(
    { plan: 'old' },
    (disk) => replaceFileDurableSync(disk.pathOf('plan'), 'new', disk.fileSystem),
    (disk, { status }) =>
      expect(disk.mayHold('plan')).toMatch(
        status === 'fulfilled' ? /^new$/ : /^(new|old|new or old)$/,
      ),
  );
});

test('puts real files in place, over what a broken write left behind', () => {
  const folder = mkdtempSync(join(tmpdir(), 'durable-file-'));
  const path = join(folder, 'state.bin');
  replaceFileDurableSync(path, 'first');
  writeFileSync(`${path}.tmp`, 'half of a longer text');
  replaceFileDurableSync(path, new Uint8Array([0, 255]));
  expect([...readFileSync(path)]).toEqual([0, 255]);
  expect(readdirSync(folder)).toEqual(['state.bin']);
  rmSync(folder, { recursive: true });
});

test('Windows keeps files too where the program came without its helper', () => {
  const folder = mkdtempSync(join(tmpdir(), 'durable-file-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }));
  onTestFinished(() => void vi.unstubAllGlobals());
  replaceFileDurableSync(join(folder, 'state.bin'), 'kept');
  expect(readFileSync(join(folder, 'state.bin'), 'utf8')).toBe('kept');
});

test('Windows replaces a file once a virus scanner has let go of it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'durable-file-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const [stage, path] = [join(folder, 'stage'), join(folder, 'plan.json')];
  let calls = 0;
  const renameSync: typeof realFileSystem.renameSync = (from, to) => {
    calls += 1;
    if (calls % 3 !== 0) throw Object.assign(new Error('held open'), { code: 'EPERM' });
    realFileSystem.renameSync(from, to);
  };
  replaceFileDurableSync(path, 'first', { ...realFileSystem, renameSync });
  expect(readFileSync(path, 'utf8')).toBe('first');
  writeFileSync(stage, 'second');
  const rename = async (from: realFileSystem.PathLike, to: realFileSystem.PathLike) =>
    renameSync(from, to);
  await moveFileDurable(stage, path, { open: realFileSystem.promises.open, rename });
  expect(readFileSync(path, 'utf8')).toBe('second');
});

test.each([
  ['EISDIR', true],
  ['EPERM', true],
  ['EINVAL', true],
  ['EIO', false],
  ['EACCES', false],
  ['ENOENT', false],
])('a folder that answers %s cannot be flushed on this system: %s', async (code, isQuiet) => {
  const fail = () => {
    throw Object.assign(new Error(code), { code });
  };
  let closed = 0;
  const close = () => {
    closed += 1;
  };
  const unopened = { openSync: fail } as unknown as DurableFileSystem;
  const unflushed = { openSync: () => 3, fsyncSync: fail, closeSync: close };
  const handle = { sync: async () => fail(), close: async () => close() } as unknown as FileHandle;
  const attempts = [
    async () => syncDirectorySync('.', unopened),
    async () => syncDirectorySync('.', unflushed as unknown as DurableFileSystem),
    () => syncDirectory('.', { open: async () => fail() }),
    () => syncDirectory('.', { open: async () => handle }),
  ];
  for (const attempt of attempts) {
    if (isQuiet) await attempt();
    else await expect(attempt()).rejects.toThrow(code);
  }
  expect(closed).toBe(2);
});
