/*
 * Checks on real files that hashing gives the expected digests, and that a file's identity changes
 * with its content. A missing file is undefined for `statFileIdentity` but an error for
 * `hashFile`.
 */
import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { hashFile, identitiesEqual, statFileIdentity } from './stagedFile.ts';
import { digestsOf, INSTALLER } from './testing/testFeed.ts';

const folder = mkdtempSync(join(tmpdir(), 'staged-file-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a file is known by its digests, and by what it is on the disk', async () => {
  const file = join(folder, 'setup.exe');
  writeFileSync(file, INSTALLER);
  const hashes = await hashFile(file);
  expect(hashes).toMatchObject({ ...digestsOf(INSTALLER), sizeBytes: INSTALLER.length });
  expect(identitiesEqual(await statFileIdentity(file), hashes.identity)).toBe(true);
  // One more byte changes the size, so the identities differ even if the modification time does
  // not.
  appendFileSync(file, '!');
  expect(identitiesEqual(await statFileIdentity(file), hashes.identity)).toBe(false);
  expect(await statFileIdentity(join(folder, 'none'))).toBeUndefined();
  await expect(hashFile(join(folder, 'none'))).rejects.toMatchObject({ code: 'ENOENT' });
});

test('a file that grows while it is read is refused', async () => {
  const file = join(folder, 'growing.exe');
  // Large enough to be read in some 300 chunks of 64 KiB, which gives the timer below time to
  // append.
  writeFileSync(file, Buffer.alloc(20_000_000));
  const hashing = hashFile(file);
  const growing = setInterval(() => appendFileSync(file, 'more'), 1);
  await expect(hashing).rejects.toThrow('staged-file-changed-during-hash');
  clearInterval(growing);
});
