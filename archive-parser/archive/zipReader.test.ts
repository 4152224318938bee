/*
 * Checks the reader against archives that `StoreZipWriter` builds in memory. `archive` makes a
 * small sound one, the helpers patch fields of its headers in place, and `read` then has to refuse
 * it with a given code. The patches use fixed byte positions, so they rely on the first entry
 * starting at offset 0 and on an end record of 22 bytes without a comment. Further tests cover the
 * checksum, which is compared only when an entry's data is visited, and what the writer itself
 * refuses.
 */
import { expect, test } from 'vitest';
import { COMPLETE_EXPORT_MAX_COMPONENT_BYTES } from './archiveLimits.ts';
import { memorySeekable } from './seekableSource.ts';
import { memorySink } from './testing/memorySink.ts';
import { readZipDirectory, visitZipEntry } from './zipReader.ts';
import {
  END_BYTES,
  ESCAPE_16,
  ESCAPE_32,
  endRecord,
  SIGNATURES,
  ZIP64_END_BYTES,
  ZIP64_LOCATOR_BYTES,
} from './zipRecords.ts';
import { StoreZipWriter } from './zipWriter.ts';

const CLIENTS = 'library/clients.jsonl';
const PLANS = 'library/plans.jsonl';

/**
 * Two entries: the first written piece by piece, with a ZIP64 local header, the second written at
 * once.
 */
function archive(): Buffer {
  const sink = memorySink();
  const zip = new StoreZipWriter(sink, new Date('2026-03-04T05:06:07Z'));
  zip.addStreamingEntry(CLIENTS, (write) => {
    write(Buffer.from('one\n'));
    write(Buffer.from('two\n'));
  });
  zip.addEntry(PLANS, Buffer.from('three'));
  expect(zip.finalize()).toBe(sink.bytes().length);
  return sink.bytes();
}

const read = (bytes: Uint8Array) => readZipDirectory(memorySeekable(bytes));

test('entries are read back as they were written', () => {
  const source = memorySeekable(archive());
  const texts = readZipDirectory(source).map((entry) => {
    let text = '';
    visitZipEntry(source, entry, (chunk) => {
      text += chunk.toString();
    });
    return [entry.name, text];
  });
  expect(texts).toEqual([
    [CLIENTS, 'one\ntwo\n'],
    [PLANS, 'three'],
  ]);
  const empty = memorySink();
  // Without entries, only the end record of 22 bytes is left.
  expect(new StoreZipWriter(empty).finalize()).toBe(22);
  expect(read(empty.bytes())).toEqual([]);
});

test('the long form of what stands at the end is read too, where it lies at the directory', () => {
  const bytes = archive();
  const [directoryBytes, offset] = [bytes.readUInt32LE(bytes.length - 10), directoryOf(bytes)];
  const long = Buffer.alloc(ZIP64_END_BYTES + ZIP64_LOCATOR_BYTES);
  long.writeUInt32LE(SIGNATURES.zip64End, 0);
  // These fill the fields at 24, 32, 40 and 48. The reader takes the count from 32, the
  // directory's size from 40 and its offset from 48.
  for (const [place, value] of [2, 2, directoryBytes, offset].entries()) {
    long.writeBigUInt64LE(BigInt(value), 24 + 8 * place);
  }
  long.writeUInt32LE(SIGNATURES.zip64Locator, ZIP64_END_BYTES);
  long.writeBigUInt64LE(BigInt(offset + directoryBytes), ZIP64_END_BYTES + 8);
  long.writeUInt32LE(1, ZIP64_END_BYTES + 16);
  // Escaped values in the short fields make the reader turn to the ZIP64 records.
  const end = endRecord(ESCAPE_16, ESCAPE_32, ESCAPE_32);
  const before = bytes.subarray(0, -END_BYTES);
  expect(read(Buffer.concat([before, long, end]))).toEqual(read(bytes));
  // The reader expects the locator in the 20 bytes right before the end record. One byte in
  // between shifts it, so its signature no longer matches.
  const apart = Buffer.concat([before, long, Buffer.alloc(1), end]);
  expect(() => read(apart)).toThrow('unsupported_format');
});

/**
 * The end record holds the directory's offset at byte 16 of 22, which is 6 bytes before the end of
 * the archive.
 */
const directoryOf = (bytes: Buffer) => bytes.readUInt32LE(bytes.length - 6);

test.each<[string, (bytes: Buffer) => Uint8Array, string]>([
  ['cut short', (bytes) => bytes.subarray(0, -1), 'unsupported_format'],
  ['longer than it says', (bytes) => Buffer.concat([bytes, Buffer.alloc(1)]), 'unsupported_format'],
  [
    'with something before it',
    (bytes) => Buffer.concat([Buffer.alloc(9), bytes]),
    'unsupported_format',
  ],
  [
    'with something behind its directory',
    (bytes) => Buffer.concat([bytes.subarray(0, -22), Buffer.alloc(9), bytes.subarray(-22)]),
    'unsupported_format',
  ],
  ['of many disks', changed((bytes) => bytes.writeUInt16LE(1, bytes.length - 18)), 'unsafe_entry'],
  ['of 129 entries', changed((bytes) => setCount(bytes, 129)), 'resource_limit'],
  [
    'with an entry that it does not count',
    changed((bytes) => setCount(bytes, 1)),
    'unsupported_format',
  ],
  [
    'of compressed data',
    changed((bytes) => bytes.writeUInt16LE(8, directoryOf(bytes) + 10)),
    'unsafe_entry',
  ],
  [
    'of secret data',
    changed((bytes) => bytes.writeUInt16LE(1, directoryOf(bytes) + 8)),
    'unsafe_entry',
  ],
  [
    'whose entry has two sizes',
    changed((bytes) => bytes.writeUInt32LE(9, directoryOf(bytes) + 20)),
    'unsafe_entry',
  ],
  [
    'with a huge entry',
    changed((bytes) => setSize(bytes, COMPLETE_EXPORT_MAX_COMPONENT_BYTES + 1)),
    'resource_limit',
  ],
  [
    'whose entry runs into the directory',
    changed((bytes) => setSize(bytes, 500)),
    'unsupported_format',
  ],
  ['with bytes between its entries', changed((bytes) => setSize(bytes, 7)), 'unsafe_entry'],
  ['whose local name is another', changed((bytes) => bytes.write('L', 30)), 'unsafe_entry'],
  [
    'with a name in capitals',
    changed((bytes) => renamed(bytes, CLIENTS.toUpperCase())),
    'unsafe_entry',
  ],
  [
    'that leads out of its folder',
    changed((bytes) => renamed(bytes, '../library/client.jso')),
    'unsafe_entry',
  ],
])('an archive %s is refused', (_what, change, code) => {
  expect(() => read(change(archive()))).toThrow(code);
});

test('two rows cannot share one entry', () => {
  const bytes = archive();
  const second = directoryOf(bytes) + 46 + CLIENTS.length;
  // The first row takes 46 bytes plus its name, and the offset field is at 42 in the second.
  // Pointed at 0, the second row meets the first entry's local header, whose name differs from its
  // own.
  bytes.writeUInt32LE(0, second + 42);
  expect(() => read(bytes)).toThrow('unsafe_entry');
});

test('a changed byte shows once all have been seen', () => {
  const bytes = archive();
  const [entry] = read(bytes);
  if (!entry) throw new Error('no entry');
  // The directory was read before this change and holds the old checksum. All 8 bytes still reach
  // the callback before the mismatch is thrown.
  bytes.write('O', entry.dataStart);
  let seen = 0;
  const visit = () =>
    visitZipEntry(memorySeekable(bytes), entry, (chunk) => {
      seen += chunk.length;
    });
  expect(visit).toThrow('component_hash_mismatch');
  expect(seen).toBe(8);
});

test('an archive is written once, with names that it may have, each once', () => {
  const zip = new StoreZipWriter(memorySink());
  zip.addEntry(CLIENTS, Buffer.alloc(0));
  // The first name is refused as a duplicate, the others for what they are. None of them keeps the
  // archive from being finalized.
  for (const name of [CLIENTS, '', '/etc/passwd', 'library/other.jsonl']) {
    expect(() => zip.addEntry(name, Buffer.alloc(0)), name).toThrow('unsafe_entry');
  }
  zip.finalize();
  expect(() => zip.addEntry(PLANS, Buffer.alloc(0))).toThrow('schema_invalid');
  expect(() => zip.finalize()).toThrow('schema_invalid');
});

function changed(change: (bytes: Buffer) => void): (bytes: Buffer) => Buffer {
  return (bytes) => {
    change(bytes);
    return bytes;
  };
}

function setCount(bytes: Buffer, count: number): void {
  // Both counts must agree, or the reader refuses with `unsafe_entry` before it looks at their
  // value.
  bytes.writeUInt16LE(count, bytes.length - 14);
  bytes.writeUInt16LE(count, bytes.length - 12);
}

/** Changes both sizes of the first entry. */
function setSize(bytes: Buffer, size: number): void {
  // If only one size changed, the reader would stop at the unequal sizes and not reach the check
  // that a case is after.
  bytes.writeUInt32LE(size, directoryOf(bytes) + 20);
  bytes.writeUInt32LE(size, directoryOf(bytes) + 24);
}

function renamed(bytes: Buffer, name: string): void {
  // The new name needs as many bytes as `CLIENTS`, 21, because the length fields stay as they are.
  // Changing both copies keeps the local name equal to the one in the directory.
  bytes.write(name, 30);
  bytes.write(name, directoryOf(bytes) + 46);
}
