/*
 * Checks how the library's key file is created, read, sealed again and replaced, with a fake key
 * store and real temporary folders. The main rule is that a key is never lost or swapped
 * unnoticed: creation stops where encrypted files already exist, and a late reseal must not undo a
 * rotation. The last two tests make steps on the disk fail and look at what the key file may then
 * hold.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { withEachCallFailing } from '../files/testing/failingDisk.ts';
import {
  createLibraryKeyCustody,
  getOrCreateDataKey,
  LIBRARY_KEY_FILENAME,
  readExistingDataKey,
  writeRotatedLibraryKey,
} from './dataKeyCustody.ts';
import { replaceWithSealedWrapper } from './keyWrapper.ts';
import { FakeKeyStore } from './testing/fakeKeyStore.ts';

function protectedFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'data-key-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const keyStore = new FakeKeyStore();
  // The protection check is a mock, so that a test can let it fail once.
  const codec = { keyStore, ensureOsKeyProtection: vi.fn(async () => true) };
  return { folder, path: join(folder, LIBRARY_KEY_FILENAME), keyStore, codec };
}

const failure = (code: string) => expect.objectContaining({ name: 'KeyWrapperError', code });

test('the first start makes a key that nobody else can read, and later ones find it', async () => {
  const { folder, path, codec } = protectedFolder();
  await expect(readExistingDataKey(codec, folder)).rejects.toThrow(failure('not_found'));
  // Both calls find no key file and make a key of their own. The one that publishes second meets
  // the existing file, drops its key and reads the first one's.
  const [key, sameKey] = await Promise.all([1, 2].map(() => getOrCreateDataKey(codec, folder)));
  expect(key).toHaveLength(32);
  expect(sameKey).toEqual(key);
  expect(await getOrCreateDataKey(codec, folder)).toEqual(key);
  // No temporary file is left beside the key.
  expect(readdirSync(folder)).toEqual([LIBRARY_KEY_FILENAME]);
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(readFileSync(path).includes(key as Buffer)).toBe(false);
});

test.each(['library.db', 'audit-ledger.db'])(
  'no key is made beside %s, which another one has sealed',
  async (name) => {
    const { folder, codec } = protectedFolder();
    // An empty file is enough, because its existence alone forbids a new key.
    writeFileSync(join(folder, name), '');
    const made = getOrCreateDataKey(codec, folder);
    await expect(made).rejects.toThrow(failure('unsafe_fresh_create'));
    expect(readdirSync(folder)).toEqual([name]);
  },
);

test('a key store that refuses or mixes up keys leaves nothing behind', async () => {
  const { folder, keyStore, codec } = protectedFolder();
  codec.ensureOsKeyProtection.mockResolvedValueOnce(false);
  await expect(getOrCreateDataKey(codec, folder)).rejects.toThrow(failure('unavailable'));
  const open = keyStore.open;
  // Whatever was sealed, this store opens it to one fixed, well-formed key. Only a comparison with
  // the original key can notice that.
  keyStore.open = async () => ({
    text: Buffer.alloc(32).toString('base64'),
    shouldReEncrypt: false,
  });
  await expect(getOrCreateDataKey(codec, folder)).rejects.toThrow(failure('unavailable'));
  keyStore.open = open;
  expect(readdirSync(folder)).toEqual([]);
});

test.each(['', 'no seal', Buffer.alloc(31).toString('base64')])(
  'a file that holds %j in place of a key is damaged',
  async (text) => {
    const { folder, path, keyStore, codec } = protectedFolder();
    // The last text gets a proper seal, so it opens, but its 31 bytes are one short of a key. The
    // others are written without a seal.
    writeFileSync(path, text.startsWith('AAA') ? await keyStore.seal(text) : text);
    await expect(getOrCreateDataKey(codec, folder)).rejects.toThrow(failure('corrupt'));
  },
);

test('a key is sealed again when the key store asks for it, unless another took its place', async () => {
  const { folder, path, keyStore, codec } = protectedFolder();
  const key = await getOrCreateDataKey(codec, folder);
  const onResealFailed = vi.fn();
  const custody = createLibraryKeyCustody(codec, onResealFailed);

  // A newer version makes the fake store ask for a new seal when it opens the old one.
  keyStore.keyVersion = 2;
  const before = readFileSync(path);
  expect(await custody.unsealForOpen(path)).toEqual(key);
  // The reseal runs on after the key is returned, so the file is compared once it has finished.
  await custody.whenResealsIdle();
  expect(readFileSync(path)).not.toEqual(before);
  expect(await readExistingDataKey(codec, folder)).toEqual(key);

  keyStore.keyVersion = 3;
  const otherKey = Buffer.alloc(32, 1);
  // The reseal started in here needs the same lock and waits until the rotation is done. It then
  // finds other bytes in the file than it opened, and leaves them. Waiting for it inside this
  // block would never end.
  await custody.exclusive(async () => {
    await custody.unsealForOpen(path);
    await writeRotatedLibraryKey(codec, folder, otherKey);
  });
  await custody.whenResealsIdle();
  expect(await readExistingDataKey(codec, folder)).toEqual(otherKey);
  // Giving way to another key is no failure.
  expect(onResealFailed).not.toHaveBeenCalled();

  keyStore.keyVersion = 4;
  // Empty bytes are no usable seal, so the reseal fails. The caller still gets the key, and the
  // failure is reported through the callback alone.
  keyStore.seal = async () => new Uint8Array();
  expect(await custody.unsealForOpen(path)).toEqual(otherKey);
  await custody.whenResealsIdle();
  expect(onResealFailed).toHaveBeenCalledExactlyOnceWith('encrypt-failed');
});

test('whichever step of its making fails, there is a whole key or none', async () => {
  const { codec } = protectedFolder();
  await withEachCallFailing(
    {},
    (disk) => getOrCreateDataKey(codec, disk.folder, disk.promises),
    (disk, outcome) => {
      // This lists what the file may hold, with ' or ' between the possibilities. A partly written
      // file is not allowed after any failure, and a reported success must leave no doubt about
      // the content.
      const found = disk.mayHold(LIBRARY_KEY_FILENAME);
      expect(found).not.toContain('torn');
      if (outcome.status === 'fulfilled') expect(found).not.toContain(' or ');
      else expect(outcome.reason).toEqual(failure('unavailable'));
    },
  );
});

// After a success the new content must be certain. After a failure the old, the new or a doubt
// between them is accepted, but neither a missing nor a torn file.
test('whichever step of its replacement fails, a key is the old or the new one', async () => {
  await withEachCallFailing(
    { key: 'old' },
    (disk) => replaceWithSealedWrapper(Buffer.from('new'), disk.pathOf('key'), disk.promises),
    (disk, { status }) =>
      expect(disk.mayHold('key')).toMatch(
        status === 'fulfilled' ? /^new$/ : /^(new|old|new or old)$/,
      ),
  );
});
