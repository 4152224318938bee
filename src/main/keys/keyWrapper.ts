import { randomBytes } from 'node:crypto';
import * as realFileSystem from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { moveFileDurable, syncDirectory, writeNewFileDurable } from '../files/durableFile.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import { withinTimeLimit } from '../waiting/timeLimit.ts';
import { sealDataKey, unsealDataKey } from './dataKeyCodec.ts';
import { type RecordCodec, SEALED_DOCUMENT_SEAL_TIMEOUT_MS } from './sealedDocument.ts';

export type KeyFiles = Pick<
  typeof realFileSystem.promises,
  'open' | 'rename' | 'link' | 'rm' | 'readFile'
>;

type Code =
  | 'not_found'
  | 'already_exists'
  /** The key store or the disk refuses. A later try may succeed. */
  | 'unavailable'
  | 'corrupt'
  /**
   * There is encrypted data, but the file with its key is missing. A new key could not open that
   * data.
   */
  | 'unsafe_fresh_create';

export class KeyWrapperError extends Error {
  override readonly name = 'KeyWrapperError';
  readonly code: Code;

  constructor(code: Code, cause?: unknown) {
    super(`the library's key: ${code}`, { cause });
    this.code = code;
  }
}

export interface OpenedWrapper {
  /** The caller has to overwrite the key after use. */
  readonly key: Buffer;
  readonly wrapped: Buffer;
  readonly shouldReEncrypt: boolean;
}

/** Reads a data key from the file in which the key store has sealed it. */
export async function unsealDataKeyFile(
  codec: RecordCodec,
  path: string,
  files: KeyFiles = realFileSystem.promises,
): Promise<OpenedWrapper> {
  await requireKeyProtection(codec);
  const wrapped = await files.readFile(path).catch((error: unknown) => {
    throw new KeyWrapperError(errorCodeOf(error) === 'ENOENT' ? 'not_found' : 'unavailable', error);
  });
  const unsealed = await withinSealDeadline(unsealDataKey(codec.keyStore, wrapped), (late) => {
    if (late.ok) late.key.fill(0);
  });
  if (!unsealed.ok) throw new KeyWrapperError('corrupt');
  const { key, shouldReEncrypt } = unsealed;
  try {
    // The process that created the file may have failed to flush the folder. Without this, a power
    // failure could delete the key, but not the data that it encrypts.
    await syncDirectory(dirname(path), files);
  } catch (error) {
    key.fill(0);
    throw new KeyWrapperError('unavailable', error);
  }
  return { key, wrapped, shouldReEncrypt };
}

export async function sealForPublication(codec: RecordCodec, key: Uint8Array): Promise<Uint8Array> {
  await requireKeyProtection(codec);
  const record = await withinSealDeadline(sealDataKey(codec.keyStore, key));
  if (!record.ok) throw new KeyWrapperError('unavailable', record.reason);
  return record.wrapped;
}

/** Creates the key file. Throws `already_exists` instead of replacing an existing one. */
export async function publishSealedWrapperExclusive(
  wrapped: Uint8Array,
  path: string,
  files: KeyFiles = realFileSystem.promises,
): Promise<void> {
  await throughStage(wrapped, path, files, async (stage) => {
    await files.link(stage, path);
    await files.rm(stage);
    await syncDirectory(dirname(path), files);
  });
}

export async function replaceWithSealedWrapper(
  wrapped: Uint8Array,
  path: string,
  files: KeyFiles = realFileSystem.promises,
): Promise<void> {
  await throughStage(wrapped, path, files, (stage) => moveFileDurable(stage, path, files));
}

async function throughStage(
  wrapped: Uint8Array,
  path: string,
  files: KeyFiles,
  publish: (stage: string) => Promise<void>,
): Promise<void> {
  const name = `.${basename(path)}.${randomBytes(16).toString('hex')}.partial`;
  const stage = join(dirname(path), name);
  try {
    await writeNewFileDurable(stage, wrapped, 0o600, files);
    await publish(stage);
  } catch (error) {
    await files.rm(stage, { force: true }).catch(() => {});
    throw new KeyWrapperError(
      errorCodeOf(error) === 'EEXIST' ? 'already_exists' : 'unavailable',
      error,
    );
  }
}

export async function requireKeyProtection({ ensureOsKeyProtection }: RecordCodec): Promise<void> {
  if (!(await withinSealDeadline(ensureOsKeyProtection())))
    throw new KeyWrapperError('unavailable');
}

/**
 * Limits the wait for the key store, which may need a password from the user. `dropLate` receives
 * an answer that comes too late.
 */
async function withinSealDeadline<T>(answer: Promise<T>, dropLate?: (late: T) => void): Promise<T> {
  try {
    return await withinTimeLimit(answer, SEALED_DOCUMENT_SEAL_TIMEOUT_MS);
  } catch (error) {
    if (dropLate) answer.then(dropLate, () => {});
    throw new KeyWrapperError('unavailable', error);
  }
}
