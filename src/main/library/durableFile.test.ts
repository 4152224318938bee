import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import {
  type DurableFileSystem,
  replaceFileDurableSync,
  syncDirectory,
  syncDirectorySync,
} from './durableFile.ts';

interface StoredFile {
  text: string;
  isFlushed: boolean;
}
type Folder = ReadonlyMap<string, StoredFile>;

/**
 * One folder on a disk that can refuse any call, and whose power can fail: files that were not
 * flushed are torn then, and the folder may be as it was at any time since its own flush.
 */
class FailingDisk {
  readonly calls: string[] = [];
  readonly #failingCall: number | undefined;
  readonly #error: Error | undefined;
  #folders: Folder[] = [new Map([['plan', { text: 'old', isFlushed: true }]])];
  #openFile: StoredFile | null = null;

  constructor(failingCall?: number, error?: Error) {
    this.#failingCall = failingCall;
    this.#error = error;
  }

  readonly fileSystem = {
    openSync: (path: string, flags: string) => {
      this.#call('open');
      if (flags === 'r') this.#openFile = null;
      else {
        this.#openFile = { text: '', isFlushed: false };
        this.#folders.push(new Map(this.#folder).set(path, this.#openFile));
      }
      return 3;
    },
    writeFileSync: (_file: number, text: string) => {
      const file = this.#openFile as StoredFile;
      file.text = text.slice(0, 1);
      this.#call('write');
      file.text = text;
    },
    fsyncSync: () => {
      this.#call('flush');
      if (this.#openFile) this.#openFile.isFlushed = true;
      else this.#folders = [this.#folder];
    },
    closeSync: () => this.#call('close'),
    renameSync: (from: string, to: string) => {
      this.#call('rename');
      const renamed = new Map(this.#folder).set(to, this.#folder.get(from) as StoredFile);
      renamed.delete(from);
      this.#folders.push(renamed);
    },
  } as unknown as DurableFileSystem;

  read(path: string): string | undefined {
    return this.#folder.get(path)?.text;
  }

  /** All that may be found once the power is back. */
  readAfterPowerFailure(path: string): Set<string | undefined> {
    const files = this.#folders.map((folder) => folder.get(path));
    return new Set(files.map((file) => (file?.isFlushed ? file.text : 'torn')));
  }

  get #folder(): Folder {
    return this.#folders.at(-1) as Folder;
  }

  #call(name: string): void {
    this.calls.push(name);
    if (this.calls.length === this.#failingCall) throw this.#error;
  }
}

test.each([
  [1, 'open', 'old', ['old']],
  [2, 'write', 'old', ['old']],
  [3, 'flush', 'old', ['old']],
  [4, 'close', 'old', ['old']],
  [5, 'rename', 'old', ['old']],
  [6, 'open', 'new', ['old', 'new']],
  [7, 'flush', 'new', ['old', 'new']],
  [8, 'close', 'new', ['new']],
])('a file is never torn when call %i fails, which is %s', (number, call, now, later) => {
  for (const code of ['EIO', 'ENOSPC', 'EACCES', 'EROFS']) {
    const error = Object.assign(new Error(), { code });
    const disk = new FailingDisk(number, error);
    expect(() => replaceFileDurableSync('plan', 'new', disk.fileSystem)).toThrow(error);
    expect(disk.calls[number - 1]).toBe(call);
    expect(disk.read('plan')).toBe(now);
    expect(disk.readAfterPowerFailure('plan')).toEqual(new Set(later));
  }
});

test('a replaced file stays replaced when the power fails', () => {
  const disk = new FailingDisk();
  replaceFileDurableSync('plan', 'new', disk.fileSystem);
  expect(disk.readAfterPowerFailure('plan')).toEqual(new Set(['new']));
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
  const handle = { sync: async () => fail(), close: async () => close() };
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
