/*
 * Saves over a real file in a temporary folder made anew for each test, then checks the content,
 * the neighbouring files, the link and the mode.
 */
import {
  chmodSync,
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
import { afterEach, beforeEach, expect, test } from 'vitest';
import { writeChosenFile } from './chosenFile.ts';

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'chosen-file-'));
  path = join(folder, 'plan.json');
  writeFileSync(path, 'the old plan');
});
afterEach(() => rmSync(folder, { recursive: true }));

const diskFull = Object.assign(new Error('no space left on device'), { code: 'ENOSPC' });

// The first disk fails halfway through the temporary file, the second when the complete temporary
// file should replace the old one. Either way the temporary file has to be removed again, so the
// folder lists plan.json alone.
test.each([
  {
    async writeFile(stage: string) {
      writeFileSync(stage, 'half of the n');
      throw diskFull;
    },
  },
  { rename: () => Promise.reject(diskFull) },
])('a save that fails leaves the old file, and nothing beside it', async (failing) => {
  const failingDisk = { ...fileSystem, ...failing } as typeof fileSystem;
  expect(await writeChosenFile(path, 'the new plan', failingDisk)).toEqual({
    ok: false,
    reason: 'write_error',
  });
  expect(readFileSync(path, 'utf8')).toBe('the old plan');
  expect(readdirSync(folder)).toEqual(['plan.json']);
});

// The content goes to the file behind the link, while the answer names the link that was chosen.
// The mode 0o600 has to be given to the temporary file, because the rename puts that file in place
// of the old one.
test.skipIf(process.platform === 'win32')('keeps a link, and who may read the file', async () => {
  chmodSync(path, 0o600);
  const link = join(folder, 'link.json');
  symlinkSync(path, link);
  expect(await writeChosenFile(link, 'the new plan')).toEqual({
    ok: true,
    path: link,
    name: 'link.json',
  });
  expect(readFileSync(path, 'utf8')).toBe('the new plan');
  expect(statSync(path).mode & 0o777).toBe(0o600);
});
