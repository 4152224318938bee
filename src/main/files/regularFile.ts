import { closeSync, constants, fstatSync, openSync, readSync } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';

/** A pipe would otherwise hold whoever opens it until somebody writes into it. Windows has no such flag. */
const WITHOUT_WAITING = constants.O_NONBLOCK ?? 0;
const TO_READ = constants.O_RDONLY | WITHOUT_WAITING;
export const TO_CHANGE = constants.O_RDWR | WITHOUT_WAITING;

const CHUNK_BYTES = 1_000_000;

/** Throws for a folder, a pipe and a device, of which no content ever ends. */
export async function openRegularFile(path: string, flags = TO_READ): Promise<FileHandle> {
  const file = await open(path, flags);
  if ((await file.stat()).isFile()) return file;
  await file.close();
  throw new Error('not a regular file');
}

/** Null when there is more: a file may grow while it is read, and some do not tell their size. */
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

/** The same in one go, for a start that has to know the file before it goes on. */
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
