import { crc32 } from 'node:zlib';
import {
  COMPLETE_EXPORT_MAX_COMPONENT_BYTES,
  COMPLETE_EXPORT_MAX_ENTRIES,
  COMPLETE_EXPORT_MAX_TOTAL_BYTES,
} from './archiveLimits.ts';
import { assertSafeEntryName } from './entryNames.ts';
import { CompleteExportError, type CompleteExportErrorCode } from './exportFailure.ts';
import { readExact, type SeekableSource, visitBytes } from './seekableSource.ts';
import {
  CENTRAL_HEADER_BYTES,
  END_BYTES,
  ESCAPE_16,
  ESCAPE_32,
  FLAG_DATA_DESCRIPTOR,
  FLAG_ENCRYPTED,
  LOCAL_HEADER_BYTES,
  SIGNATURES,
  ZIP64_END_BYTES,
  ZIP64_EXTRA_ID,
  ZIP64_LOCATOR_BYTES,
  type ZipEntryMeta,
} from './zipRecords.ts';

export interface ZipDirectoryEntry extends ZipEntryMeta {
  /** The offset of the entry's first byte of data in the archive. */
  readonly dataStart: number;
}

const MAX_COMMENT_BYTES = 65_535;
/** Far more than the directory takes, even with `COMPLETE_EXPORT_MAX_ENTRIES` entries. */
const MAX_CENTRAL_DIRECTORY_BYTES = 1024 * 1024;

/**
 * Returns the entries of an archive without reading their data. Throws if the archive is too large,
 * or if it has unexpected, compressed, encrypted or overlapping entries, or gaps between them.
 */
export function readZipDirectory(source: SeekableSource): ZipDirectoryEntry[] {
  const { count, byteLength, offset } = findDirectory(source);
  const directory = readExact(source, offset, byteLength);
  const entries: ZipDirectoryEntry[] = [];
  const names = new Set<string>();
  let cursor = 0;
  let totalBytes = 0;
  for (let index = 0; index < count; index += 1) {
    const row = readDirectoryRow(directory, cursor);
    assertSafeEntryName(row.name, names);
    if (row.storedBytes !== row.byteLength) throw refusal('unsafe_entry');
    totalBytes += row.byteLength;
    const isTooLarge = row.byteLength > COMPLETE_EXPORT_MAX_COMPONENT_BYTES;
    if (isTooLarge || totalBytes > COMPLETE_EXPORT_MAX_TOTAL_BYTES) throw refusal('resource_limit');
    const { name, crc32: checksum, localHeaderOffset } = row;
    const dataStart = dataStartOf(source, row);
    if (dataStart + row.byteLength > offset) throw refusal('unsupported_format');
    entries.push({
      name,
      byteLength: row.byteLength,
      crc32: checksum,
      localHeaderOffset,
      dataStart,
    });
    cursor = row.end;
  }
  if (cursor !== byteLength) throw refusal('unsupported_format');
  assertSeamlessZipEntries(entries, offset);
  return entries;
}

interface Directory {
  readonly count: number;
  readonly byteLength: number;
  readonly offset: number;
  /** The offset of the records that describe the directory. The directory has to end there. */
  readonly end: number;
}

function findDirectory(source: SeekableSource): Directory {
  const endOffset = findEocdOffset(source);
  const end = readExact(source, endOffset, END_BYTES);
  const isOnOneDisk = end.readUInt16LE(4) === 0 && end.readUInt16LE(6) === 0;
  if (!isOnOneDisk || end.readUInt16LE(8) !== end.readUInt16LE(10)) throw refusal('unsafe_entry');
  const short = {
    count: end.readUInt16LE(10),
    byteLength: end.readUInt32LE(12),
    offset: end.readUInt32LE(16),
    end: endOffset,
  };
  const isEscaped =
    short.count === ESCAPE_16 || short.byteLength === ESCAPE_32 || short.offset === ESCAPE_32;
  const directory = isEscaped ? readZip64Directory(source, endOffset) : short;
  const { count, byteLength, offset } = directory;
  if (count > COMPLETE_EXPORT_MAX_ENTRIES || byteLength > MAX_CENTRAL_DIRECTORY_BYTES) {
    throw refusal('resource_limit');
  }
  if (offset + byteLength !== directory.end) throw refusal('unsupported_format');
  return directory;
}

/**
 * Returns the offset of the end record. With its comment, the record must end exactly where the
 * source does, so that no other data can follow it.
 */
function findEocdOffset(source: SeekableSource): number {
  const tailBytes = Math.min(source.byteLength, END_BYTES + MAX_COMMENT_BYTES);
  const tail = readExact(source, source.byteLength - tailBytes, tailBytes);
  for (let at = tailBytes - END_BYTES; at >= 0; at -= 1) {
    const isEnd =
      tail.readUInt32LE(at) === SIGNATURES.end &&
      at + END_BYTES + tail.readUInt16LE(at + 20) === tailBytes;
    if (isEnd) return source.byteLength - tailBytes + at;
  }
  throw refusal('unsupported_format');
}

function readZip64Directory(source: SeekableSource, endOffset: number): Directory {
  const locatorOffset = endOffset - ZIP64_LOCATOR_BYTES;
  const locator = readExact(source, locatorOffset, ZIP64_LOCATOR_BYTES);
  assertSignature(locator, SIGNATURES.zip64Locator);
  const zip64Offset = readU64(locator, 8);
  const end = readExact(source, zip64Offset, ZIP64_END_BYTES);
  assertSignature(end, SIGNATURES.zip64End);
  if (zip64Offset + ZIP64_END_BYTES !== locatorOffset) throw refusal('unsupported_format');
  const disks = [locator.readUInt32LE(4), end.readUInt32LE(16), end.readUInt32LE(20)];
  if (disks.some((disk) => disk !== 0) || locator.readUInt32LE(16) !== 1) {
    throw refusal('unsafe_entry');
  }
  return {
    count: readU64(end, 32),
    byteLength: readU64(end, 40),
    offset: readU64(end, 48),
    end: zip64Offset,
  };
}

interface DirectoryRow extends ZipEntryMeta {
  readonly flags: number;
  readonly storedBytes: number;
  /** Where the next row begins. */
  readonly end: number;
}

function readDirectoryRow(directory: Buffer, start: number): DirectoryRow {
  const header = directory.subarray(start, start + CENTRAL_HEADER_BYTES);
  if (header.length < CENTRAL_HEADER_BYTES) throw refusal('unsupported_format');
  assertSignature(header, SIGNATURES.central);
  const flags = header.readUInt16LE(8);
  const nameEnd = start + CENTRAL_HEADER_BYTES + header.readUInt16LE(28);
  const extraEnd = nameEnd + header.readUInt16LE(30);
  const end = extraEnd + header.readUInt16LE(32);
  if (end > directory.length) throw refusal('unsupported_format');
  const short = {
    storedBytes: header.readUInt32LE(20),
    byteLength: header.readUInt32LE(24),
    localHeaderOffset: header.readUInt32LE(42),
  };
  const long = Object.values(short).includes(ESCAPE_32)
    ? readZip64Extra(directory.subarray(nameEnd, extraEnd), short)
    : short;
  assertPlainData(header.readUInt16LE(10), flags);
  const name = directory.toString('utf8', start + CENTRAL_HEADER_BYTES, nameEnd);
  return { name, flags, crc32: header.readUInt32LE(16), ...long, end };
}

type Extent = Pick<DirectoryRow, 'storedBytes' | 'byteLength' | 'localHeaderOffset'>;

/**
 * Returns an entry's two sizes and its offset. Those that did not fit into their short fields are
 * read from the extra field. Complete exports then write all three there, so that each has a fixed
 * position.
 */
function readZip64Extra(extra: Buffer, short: Extent): Extent {
  for (let at = 0; at + 4 <= extra.length; ) {
    const dataStart = at + 4;
    const dataEnd = dataStart + extra.readUInt16LE(at + 2);
    if (dataEnd > extra.length) break;
    if (extra.readUInt16LE(at) === ZIP64_EXTRA_ID) {
      const data = extra.subarray(dataStart, dataEnd);
      const valueAt = (place: number, known: number) =>
        known === ESCAPE_32 ? readU64(data, place) : known;
      return {
        byteLength: valueAt(0, short.byteLength),
        storedBytes: valueAt(8, short.storedBytes),
        localHeaderOffset: valueAt(16, short.localHeaderOffset),
      };
    }
    at = dataEnd;
  }
  throw refusal('unsupported_format');
}

/**
 * Returns the offset of an entry's data. Only the local header reveals it, because its extra field
 * may be longer than that in the directory.
 */
function dataStartOf(source: SeekableSource, entry: DirectoryRow): number {
  const start = entry.localHeaderOffset;
  const header = readExact(source, start, LOCAL_HEADER_BYTES);
  assertSignature(header, SIGNATURES.local);
  const flags = header.readUInt16LE(6);
  assertPlainData(header.readUInt16LE(8), flags);
  const nameBytes = readExact(source, start + LOCAL_HEADER_BYTES, header.readUInt16LE(26));
  if (flags !== entry.flags || nameBytes.toString('utf8') !== entry.name) {
    throw refusal('unsafe_entry');
  }
  return start + LOCAL_HEADER_BYTES + nameBytes.length + header.readUInt16LE(28);
}

function assertPlainData(method: number, flags: number): void {
  if (method !== 0 || (flags & (FLAG_ENCRYPTED | FLAG_DATA_DESCRIPTOR)) !== 0) {
    throw refusal('unsafe_entry');
  }
}

/**
 * Throws if there are gaps between the entries or before the directory, because data could be
 * hidden there.
 */
function assertSeamlessZipEntries(
  entries: readonly ZipDirectoryEntry[],
  directoryOffset: number,
): void {
  let previousEnd = 0;
  for (const { localHeaderOffset, dataStart, byteLength } of entries) {
    if (localHeaderOffset !== previousEnd) throw refusal('unsafe_entry');
    previousEnd = dataStart + byteLength;
  }
  if (previousEnd !== directoryOffset) throw refusal('unsafe_entry');
}

/**
 * Passes the data of an entry to `onChunk` piece by piece, always in the same buffer. Use the
 * results only once this returns: the checksum is compared at the end.
 */
export function visitZipEntry(
  source: SeekableSource,
  { dataStart, byteLength, crc32: expected }: ZipDirectoryEntry,
  onChunk: (chunk: Buffer) => void,
): void {
  let checksum = 0;
  visitBytes(source, dataStart, byteLength, (chunk) => {
    checksum = crc32(chunk, checksum);
    onChunk(chunk);
  });
  if (checksum !== expected) throw refusal('component_hash_mismatch');
}

function assertSignature(record: Buffer, signature: number): void {
  if (record.readUInt32LE(0) !== signature) throw refusal('unsupported_format');
}

function readU64(record: Buffer, place: number): number {
  if (place + 8 > record.length) throw refusal('unsupported_format');
  const value = record.readBigUInt64LE(place);
  if (value > BigInt(Number.MAX_SAFE_INTEGER)) throw refusal('resource_limit');
  return Number(value);
}

function refusal(code: CompleteExportErrorCode): CompleteExportError {
  return new CompleteExportError(code);
}
