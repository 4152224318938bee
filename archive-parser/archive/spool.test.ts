/*
 * Runs the archive parser on a small archive in memory, then opens and reads the spool that it
 * wrote. The tests either change something between these steps, such as a frames file, the
 * metadata or the request, or supply a source that misbehaves. Helpers build on one another: one
 * makes a temporary folder and runs the request, the next insists on success and hands over the
 * admission. The forging helpers return an admission that fits the changed files, so that a test
 * gets past the digests to the checks behind them.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sha256Hex } from '../records/recordDigests.ts';
import { ARCHIVE_PARSER_PROTOCOL_VERSION, type ArchiveAdmission } from './parserProtocol.ts';
import { runArchiveParserRequest } from './parserRequest.ts';
import { memorySeekable, type SeekableSource } from './seekableSource.ts';
import { archiveAdmissionSpoolPath, framesPath, METADATA_NAME } from './spoolMetadata.ts';
import { openValidatedIrArchive } from './spoolReader.ts';
import { STORE_IDS } from './stores.ts';
import { sampleArchive } from './testing/sampleArchive.ts';

/**
 * Gives 32 lowercase hex digits, the form that `archiveAdmissionSpoolPath` demands.
 */
const REQUEST_ID = 'ab'.repeat(16);
/**
 * The second name has a letter of two bytes in UTF-8, so a frame length counted in characters
 * would be too short. Its bracket and quote stand inside a string and must not be taken for JSON
 * structure.
 */
const CLIENTS = [
  { id: 'lee', name: 'Lee' },
  { id: 'hale', name: 'Hále ["' },
];
const ARCHIVE = sampleArchive({
  texts: {
    clients: [CLIENTS.map((client) => `${JSON.stringify(client)}\n`).join(''), 2],
    'firm-profile': ['{"name":"Hale"}\n', 1],
  },
});

/**
 * Must be called inside a test, because the cleanup is registered with `onTestFinished`. Members
 * of `changed` come last, so they replace those of the valid request or add to them.
 */
function requested(source: SeekableSource = memorySeekable(ARCHIVE), changed: object = {}) {
  const spoolRoot = mkdtempSync(join(tmpdir(), 'spool-'));
  onTestFinished(() => rmSync(spoolRoot, { recursive: true }));
  const protocolVersion = ARCHIVE_PARSER_PROTOCOL_VERSION;
  const request = { protocolVersion, requestId: REQUEST_ID, spoolRoot, ...changed };
  // Uses the constant id, not one from `changed`, so an invalid id reaches the parser instead of
  // throwing here.
  const spoolPath = archiveAdmissionSpoolPath(spoolRoot, REQUEST_ID);
  return { spoolPath, response: runArchiveParserRequest(request, source) };
}

function spooled() {
  const { spoolPath, response } = requested();
  if (!response.ok) throw new Error(response.code);
  return { spoolPath, admission: response.capability };
}

/**
 * Leaves out stores without records, so an expectation names only the stores that the sample
 * fills.
 */
function recordsOf(archive: ReturnType<typeof openValidatedIrArchive>) {
  return [...archive.components].flatMap(([storeId, component]) => {
    const records: unknown[] = [];
    component.forEachRecord((record) => records.push(record));
    return records.length > 0 ? [[storeId, records]] : [];
  });
}

test('a spool holds the records of all stores, to be read as often as somebody asks', () => {
  const { spoolPath, admission } = spooled();
  const archive = openValidatedIrArchive(spoolPath, admission);
  const records = [
    ['clients', CLIENTS],
    ['firm-profile', [{ name: 'Hale' }]],
  ];
  expect(recordsOf(archive)).toEqual(records);
  expect(recordsOf(archive)).toEqual(records);
  // Stores without records have a component, too.
  expect(archive.components.size).toBe(STORE_IDS.length);
});

test('a file that was exchanged after the opening shows no record', () => {
  const { spoolPath, admission } = spooled();
  const clients = openValidatedIrArchive(spoolPath, admission).components.get('clients');
  const path = framesPath(spoolPath, 'clients');
  // In latin1 each byte is one character, so the rest of the file survives the round trip. The new
  // id is as long as the old one, so the size still fits and only the digest can reveal the
  // change.
  writeFileSync(path, readFileSync(path, 'latin1').replace('"lee"', '"bob"'), 'latin1');
  const seen: unknown[] = [];
  expect(() => clients?.forEachRecord((record) => seen.push(record))).toThrow(
    'preview_stale_regenerate_required',
  );
  // The digest is checked before the first frame is read, so not even an intact record gets out.
  expect(seen).toEqual([]);
});

/**
 * The default length is right for ASCII text only. `frame('{}')` gives 6 bytes: 4 for the length
 * and 2 for the text. Another `length` makes the frame lie about its size.
 */
const frame = (text: string, length = text.length) => {
  const head = Buffer.alloc(4);
  head.writeUInt32LE(length);
  return Buffer.concat([head, Buffer.from(text)]);
};
const nested = (depth: number) => '['.repeat(depth) + ']'.repeat(depth);

/**
 * Replaces the spooled clients and corrects all digests. A malicious archive could make the parser
 * process do the same.
 */
function forgeClients(spoolPath: string, admission: ArchiveAdmission, frames: Buffer) {
  writeFileSync(framesPath(spoolPath, 'clients'), frames);
  const metadata = JSON.parse(readFileSync(join(spoolPath, METADATA_NAME), 'utf8'));
  // `clients` is the first component, because the metadata follow the order of `STORE_IDS`. The
  // `logicalCount` stays 2, which is what exposes a frame too few or too many.
  Object.assign(metadata.components[0], { byteLength: frames.length, sha256: sha256Hex(frames) });
  return forgeMetadata(spoolPath, admission, JSON.stringify(metadata));
}

function forgeMetadata(spoolPath: string, admission: ArchiveAdmission, text: string) {
  writeFileSync(join(spoolPath, METADATA_NAME), text);
  const bytes = Buffer.from(text);
  return { ...admission, irMetadataSha256: sha256Hex(bytes), irMetadataByteLength: bytes.length };
}

// In the first case the file has 12 bytes. The second frame starts at 6, its text at 10, and a
// claimed length of 3 would end at 13.
test.each([
  ['a frame longer than the file', Buffer.concat([frame('{}'), frame('{}', 3)])],
  ['a frame too few', frame('{}')],
  ['a frame too many', Buffer.concat([frame('{}'), frame('{}'), frame('{}')])],
  ['a frame nested too deep', Buffer.concat([frame('{}'), frame(nested(65))])],
  ['a frame that is no JSON', Buffer.concat([frame('{}'), frame('{')])],
])('%s is refused, even with the right digests', (_what, frames) => {
  const { spoolPath, admission } = spooled();
  const forged = forgeClients(spoolPath, admission, frames);
  expect(() => recordsOf(openValidatedIrArchive(spoolPath, forged))).toThrow(
    'preview_stale_regenerate_required',
  );
});

// The first two cases pass the schema but fail the comparison with the manifest digest or the list
// of stores. The third keeps the parser's own code, whereas a frame with the same nesting is
// reported as stale.
test.each<[string, (text: string) => string, string]>([
  ['of another archive', (text) => text.replace('sample', 'simple'), 'preview_stale'],
  ['without a store', (text) => text.replace(/\{"storeId":"clients".*?\},/, ''), 'preview_stale'],
  ['that is nested too deep', () => nested(65), 'resource_limit'],
])('metadata %s are refused', (_what, change, code) => {
  const { spoolPath, admission } = spooled();
  const text = readFileSync(join(spoolPath, METADATA_NAME), 'utf8');
  // A replacement that finds nothing returns the same text, and the test would then prove nothing.
  expect(change(text)).not.toBe(text);
  const forged = forgeMetadata(spoolPath, admission, change(text));
  expect(() => openValidatedIrArchive(spoolPath, forged)).toThrow(code);
  expect(() => openValidatedIrArchive(spoolPath, admission)).toThrow('preview_stale');
});

test('an archive that changes while it is read is refused', () => {
  // A copy, because the other tests share `ARCHIVE`.
  const bytes = Buffer.from(ARCHIVE);
  const source = memorySeekable(bytes);
  const { response } = requested({
    ...source,
    // Each read raises the byte by one, with 255 going back to 0, so two successive reads never
    // see the same archive. `memorySeekable` does not copy its bytes and therefore shows the
    // change.
    readInto(offset, dest) {
      // Changes the time stamp of the first entry, which no check of the records notices.
      bytes.writeUInt8((bytes.readUInt8(10) + 1) % 256, 10);
      return source.readInto(offset, dest);
    },
  });
  expect(response).toMatchObject({ ok: false, code: 'preview_stale_regenerate_required' });
});

test('an archive is not blamed for a full disk', () => {
  const fullDisk = () => {
    throw Object.assign(new Error(), { code: 'ENOSPC' });
  };
  const { response } = requested({ ...memorySeekable(ARCHIVE), readInto: fullDisk });
  expect(response).toMatchObject({ ok: false, code: 'storage_error' });
});

test.each([
  ['of another version', { protocolVersion: 0 }],
  ['with a member too many', { archivePath: '/etc/passwd' }],
  ['whose id is a path', { requestId: '../../etc' }],
])('a request %s is refused', (_what, changed) => {
  // The answer carries 32 zeros instead of the id that was sent, even where that id was valid.
  expect(requested(undefined, changed).response).toEqual({
    protocolVersion: ARCHIVE_PARSER_PROTOCOL_VERSION,
    requestId: '0'.repeat(32),
    ok: false,
    code: 'unsupported_format',
  });
});
