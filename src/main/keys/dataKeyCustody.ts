import { timingSafeEqual } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { oneAtATime } from '../waiting/inProcessMutex.ts';
import { newDataKey } from './dataKeyCodec.ts';
import {
  type KeyFiles,
  KeyWrapperError,
  publishSealedWrapperExclusive,
  replaceWithSealedWrapper,
  requireKeyProtection,
  sealForPublication,
  unsealDataKeyFile,
} from './keyWrapper.ts';
import type { RecordCodec } from './sealedDocument.ts';

export const LIBRARY_KEY_FILENAME = 'library-key.bin';
/** The files that the data key encrypts. */
const SEALED_FILES = ['library.db', 'audit-ledger.db'];

/**
 * Returns the data key of a folder, and creates it at the first start. The caller has to overwrite
 * the key after use.
 */
export async function getOrCreateDataKey(
  codec: RecordCodec,
  folder: string,
  files?: KeyFiles,
): Promise<Buffer> {
  const path = join(folder, LIBRARY_KEY_FILENAME);
  if (existsSync(path)) return readExistingDataKey(codec, folder, files);
  requireNothingSealed(folder);
  const key = newDataKey();
  try {
    const wrapped = await sealForPublication(codec, key);
    if (!existsSync(path)) requireNothingSealed(folder);
    await publishSealedWrapperExclusive(wrapped, path, files);
    const stored = await readExistingDataKey(codec, folder, files);
    if (timingSafeEqual(stored, key)) return stored;
    stored.fill(0);
    throw new KeyWrapperError('unavailable');
  } catch (error) {
    // Another process has created the key file first, so its key counts.
    if (error instanceof KeyWrapperError && error.code === 'already_exists') {
      return await readExistingDataKey(codec, folder, files);
    }
    throw error;
  } finally {
    key.fill(0);
  }
}

export async function readExistingDataKey(
  codec: RecordCodec,
  folder: string,
  files?: KeyFiles,
): Promise<Buffer> {
  return (await unsealDataKeyFile(codec, join(folder, LIBRARY_KEY_FILENAME), files)).key;
}

function requireNothingSealed(folder: string): void {
  if (SEALED_FILES.some((name) => existsSync(join(folder, name)))) {
    throw new KeyWrapperError('unsafe_fresh_create');
  }
}

/**
 * Seals a key into a new file, and throws if the file exists. A restore uses this for the library
 * that it prepares.
 */
export async function writeDataKeyWrapperExclusive(
  codec: RecordCodec,
  key: Uint8Array,
  path: string,
): Promise<void> {
  await publishSealedWrapperExclusive(await sealForPublication(codec, key), path);
}

/** Replaces the data key of a folder. Everything that the old key encrypted becomes unreadable. */
export async function writeRotatedLibraryKey(
  codec: RecordCodec,
  folder: string,
  key: Uint8Array,
): Promise<void> {
  const wrapped = await sealForPublication(codec, key);
  await replaceWithSealedWrapper(wrapped, join(folder, LIBRARY_KEY_FILENAME));
}

export type ResealFailure = 'os-key-protection-unavailable' | 'encrypt-failed' | 'write-failed';
export type LibraryKeyCustody = ReturnType<typeof createLibraryKeyCustody>;

/** Reads the library's key from its file, and seals it again when the key store asks for that. */
export function createLibraryKeyCustody(
  codec: RecordCodec,
  onResealFailed: (stage: ResealFailure) => void,
) {
  const exclusive = oneAtATime();
  const reseals = new Map<string, Promise<void>>();

  async function reseal(path: string, key: Buffer, opened: Buffer): Promise<void> {
    let stage: ResealFailure = 'os-key-protection-unavailable';
    try {
      await requireKeyProtection(codec);
      stage = 'encrypt-failed';
      const wrapped = await sealForPublication(codec, key);
      stage = 'write-failed';
      await exclusive(async () => {
        // A restore or an offboarding may have put another key there meanwhile.
        if (opened.equals(await readFile(path))) await replaceWithSealedWrapper(wrapped, path);
      });
    } catch {
      // The sealed key in the file can still be opened, and the next start tries again.
      onResealFailed(stage);
    }
  }

  return {
    /** Runs work that may change the key file, one task after another. */
    exclusive,

    async unsealForOpen(path: string): Promise<Buffer> {
      const { key, wrapped, shouldReEncrypt } = await unsealDataKeyFile(codec, path);
      if (shouldReEncrypt && !reseals.has(path)) {
        const copy = Buffer.from(key);
        const work = reseal(path, copy, wrapped).finally(() => {
          copy.fill(0);
          reseals.delete(path);
        });
        reseals.set(path, work);
      }
      return key;
    },

    async whenResealsIdle(): Promise<void> {
      while (reseals.size > 0) await Promise.all(reseals.values());
    },
  };
}
