import { closeSync, constants, fstatSync, openSync, readSync } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';

/**
 * Without this flag, opening a pipe would wait until another program writes into it. Windows has no
 * such flag.
 */
const WITHOUT_WAITING = constants.O_NONBLOCK ?? 0;
const TO_READ = constants.O_RDONLY | WITHOUT_WAITING;
export const TO_CHANGE = constants.O_RDWR | WITHOUT_WAITING;

const CHUNK_BYTES = 1_000_000;

/**
 * Opens a regular file. Throws for a folder, and for a pipe or a device, because reading those may
 * never end.
 */
export async function openRegularFile(path: string, flags = TO_READ): Promise<FileHandle> {
  const file = await open(path, flags);
  if ((await file.stat()).isFile()) return file;
  await file.close();
  throw new Error('not a regular file');
}

/**
 * Reads a whole file. Null if it has more than `maxBytes`: this is counted while reading, because a
 * file may grow meanwhile and some files do not report their size.
 */
export async function readUpTo(
  file: Pick<FileHandle, 'read'>,
  maxBytes: number,
): Promise<Buffer | null> {
  const chunks: Buffer[] = [];
  let total = 0;
  while (total <= maxBytes) {
    const length = Math.min(CHUNK_BYTES, maxBytes + 1 - total);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, total);
    if (bytesRead === 0) return Buffer.concat(chunks);
    chunks.push(buffer.subarray(0, bytesRead));
    total += bytesRead;
  }
  return null;
}

/** Reads a whole file synchronously. Null if it is no regular file or has more than `maxBytes`. */
export function readRegularFileSync(path: string, maxBytes: number): Buffer | null {
  const file = openSync(path, TO_READ);
  try {
    const stats = fstatSync(file);
    if (!stats.isFile() || stats.size > maxBytes) return null;
    const content = Buffer.alloc(maxBytes + 1);
    let total = 0;
    let bytesRead = 0;
    do {
      bytesRead = readSync(file, content, total, content.length - total, total);
      total += bytesRead;
    } while (bytesRead > 0 && total <= maxBytes);
    return total > maxBytes ? null : content.subarray(0, total);
  } finally {
    closeSync(file);
  }
}
