import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { COMPLETE_EXPORT_SEEK_CHUNK_BYTES } from './archiveLimits.ts';
import { CompleteExportError } from './exportFailure.ts';

/** Bytes that can be read from any offset. */
export interface SeekableSource {
  readonly byteLength: number;
  /**
   * Copies bytes into `dest` and returns their number: at most the length of `dest`, and 0 at the
   * end of the source.
   */
  readInto(offset: number, dest: Uint8Array): number;
  close(): void;
}

export function memorySeekable(bytes: Uint8Array): SeekableSource {
  return {
    byteLength: bytes.length,
    readInto(offset, dest) {
      if (offset < 0 || offset > bytes.length) throw new CompleteExportError('unsupported_format');
      const piece = bytes.subarray(offset, offset + dest.length);
      dest.set(piece);
      return piece.length;
    },
    close() {},
  };
}

export function openFileSeekable(path: string): SeekableSource {
  const file = openSync(path, 'r');
  try {
    return fileSeekable(file);
  } catch (error) {
    closeSync(file);
    throw error;
  }
}

/** Reads a file from its open descriptor, which `close` closes. */
export function fileSeekable(file: number): SeekableSource {
  const byteLength = fstatSync(file).size;
  let isOpen = true;
  return {
    byteLength,
    readInto(offset, dest) {
      // After `close`, the system may have given the descriptor to another file.
      if (!isOpen) throw new CompleteExportError('unsupported_format');
      return readSync(file, dest, 0, dest.length, offset);
    },
    close() {
      if (isOpen) closeSync(file);
      isOpen = false;
    },
  };
}

/** Returns exactly `length` bytes. Throws if the source does not have them. */
export function readExact(source: SeekableSource, offset: number, length: number): Buffer {
  if (offset < 0 || length < 0 || offset + length > source.byteLength) {
    throw new CompleteExportError('unsupported_format');
  }
  const bytes = Buffer.allocUnsafe(length);
  fillFrom(source, offset, bytes);
  return bytes;
}

/**
 * Passes a part of the source to `onChunk`, piece by piece. All pieces share one buffer, so copy
 * what you keep.
 */
export function visitBytes(
  source: SeekableSource,
  offset: number,
  length: number,
  onChunk: (chunk: Buffer) => void,
): void {
  const buffer = Buffer.allocUnsafe(Math.min(COMPLETE_EXPORT_SEEK_CHUNK_BYTES, length));
  for (let done = 0; done < length; done += buffer.length) {
    const chunk = buffer.subarray(0, length - done);
    fillFrom(source, offset + done, chunk);
    onChunk(chunk);
  }
}

function fillFrom(source: SeekableSource, offset: number, bytes: Uint8Array): void {
  for (let filled = 0; filled < bytes.length; ) {
    const count = source.readInto(offset + filled, bytes.subarray(filled));
    if (count <= 0) throw new CompleteExportError('unsupported_format');
    filled += count;
  }
}
