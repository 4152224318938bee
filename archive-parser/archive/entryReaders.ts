import { createHash } from 'node:crypto';
import {
  COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES,
  COMPLETE_EXPORT_MAX_JSONL_RECORDS,
} from './archiveLimits.ts';
import { JSON_BYTES, parseJsonBytes } from './componentText.ts';
import { CompleteExportError } from './exportFailure.ts';
import { type SeekableSource, visitBytes } from './seekableSource.ts';
import { visitZipEntry, type ZipDirectoryEntry } from './zipReader.ts';

export type VisitRecord = (record: unknown, position: number) => void;

export function sha256OfSource(source: SeekableSource): string {
  const hash = createHash('sha256');
  visitBytes(source, 0, source.byteLength, (chunk) => hash.update(chunk));
  return hash.digest('hex');
}

/** Returns the whole data of an entry. Throws if the data is larger than `maxBytes` or damaged. */
export function readZipEntryBounded(
  source: SeekableSource,
  entry: ZipDirectoryEntry,
  maxBytes: number,
  expectedSha256?: string,
): Buffer {
  if (entry.byteLength > maxBytes) {
    throw new CompleteExportError('resource_limit', { componentPath: entry.name });
  }
  const bytes = Buffer.allocUnsafe(entry.byteLength);
  let filled = 0;
  visitProvenEntry(source, entry, expectedSha256, (chunk) => {
    filled += chunk.copy(bytes, filled);
  });
  return bytes;
}

/**
 * Passes each record of a JSONL entry to `onRecord` and returns the number of records. Use the
 * results only once this returns: damaged data is recognized only at the end.
 */
export function forEachJsonlFromZipEntry(
  source: SeekableSource,
  entry: ZipDirectoryEntry,
  expectedSha256: string,
  onRecord: VisitRecord,
): number {
  const componentPath = entry.name;
  let position = 0;
  /** The part of the current line that was read so far. */
  let pieces: Buffer[] = [];
  let lineBytes = 0;

  const extend = (piece: Buffer) => {
    if (piece.length === 0) return;
    lineBytes += piece.length;
    if (lineBytes > COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES) {
      throw new CompleteExportError('resource_limit', { componentPath, position });
    }
    pieces.push(piece);
  };
  const endLine = () => {
    if (lineBytes === 0) return;
    if (position >= COMPLETE_EXPORT_MAX_JSONL_RECORDS) {
      throw new CompleteExportError('resource_limit', { componentPath, position });
    }
    const line = pieces.length === 1 ? (pieces[0] as Buffer) : Buffer.concat(pieces);
    onRecord(parseJsonBytes(line, { componentPath, position }), position);
    position += 1;
    pieces = [];
    lineBytes = 0;
  };

  visitProvenEntry(source, entry, expectedSha256, (chunk) => {
    let start = 0;
    for (;;) {
      // Skips empty lines quickly, because a malicious file may consist of nothing else.
      while (lineBytes === 0 && chunk[start] === JSON_BYTES.lineFeed) start += 1;
      const end = chunk.indexOf(JSON_BYTES.lineFeed, start);
      if (end === -1) break;
      extend(chunk.subarray(start, end));
      endLine();
      start = end + 1;
    }
    // Copied, because the next chunk overwrites this buffer before the line ends.
    extend(Buffer.from(chunk.subarray(start)));
  });
  endLine();
  return position;
}

/**
 * Passes the data of an entry to `onChunk`. Throws for a wrong digest rather than for an error from
 * `onChunk`, because damaged data says nothing about the original records.
 */
export function visitProvenEntry(
  source: SeekableSource,
  entry: ZipDirectoryEntry,
  expectedSha256: string | undefined,
  onChunk: (chunk: Buffer) => void,
): void {
  const hash = createHash('sha256');
  let failure: { readonly error: unknown } | null = null;
  visitZipEntry(source, entry, (chunk) => {
    hash.update(chunk);
    if (failure) return;
    try {
      onChunk(chunk);
    } catch (error) {
      failure = { error };
    }
  });
  if (expectedSha256 !== undefined && hash.digest('hex') !== expectedSha256) {
    throw new CompleteExportError('component_hash_mismatch', { componentPath: entry.name });
  }
  const held = failure as { readonly error: unknown } | null;
  if (held) throw held.error;
}
