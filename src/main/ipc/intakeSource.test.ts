/*
 * Drives the intake request through a simulated page, so the dialog choice, reading, hashing and
 * classification are checked together. Before each test, a fresh folder is made and the simulated
 * user is set to pick client.csv in it; a test has to write that file before it asks. The reading
 * limit is also checked directly on readUpTo, with a made-up file that has no disk behind it.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { readUpTo } from '../files/regularFile.ts';
import { BridgedPage } from './testing/bridgedPage.ts';

let folder: string;
let page: BridgedPage;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'intake-source-'));
  page = new BridgedPage(folder);
  page.choice = join(folder, 'client.csv');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * One character becomes one byte, so '\xEB' is the single byte EB and not its two-byte UTF-8 form.
 */
const latin1 = (text: string) => Buffer.from(text, 'latin1');
const MARK = '\xEF\xBB\xBF';

// The edges follow from the 1024 bytes that are searched. After 1019 spaces the five-byte
// signature ends at byte 1024 and counts; after 1020 its last byte falls outside. A zero byte at
// index 1024 is likewise just too late.
test.each([
  ['UTF-8 with a mark', Buffer.from('\uFEFFZoë'), 'text', { kind: 'text', content: 'Zoë' }],
  ['older Windows', latin1('Zo\xEB \x80 5'), 'text', { kind: 'text', content: 'Zoë € 5' }],
  ['any document', Buffer.from('Zoë'), 'document', { kind: 'binary', format: 'unknown' }],
  ['a zero byte', latin1('a\0b'), 'text', { kind: 'binary', format: 'unknown' }],
  ['a late zero byte', latin1(`${' '.repeat(1024)}\0`), 'text', { kind: 'text' }],
  ['a PDF', latin1(`${MARK}\r\n\n %PDF-1.7`), 'text', { kind: 'binary', format: 'pdf' }],
  ['a last PDF', latin1(`${' '.repeat(1019)}%PDF-`), 'text', { kind: 'binary', format: 'pdf' }],
  ['a late PDF', latin1(`${' '.repeat(1020)}%PDF-`), 'text', { kind: 'text' }],
])('%s', async (_name, bytes, intent, expected) => {
  writeFileSync(join(folder, 'client.csv'), bytes);
  const answer = await page.ask(DESKTOP_CHANNELS.openIntakeSource, [intent]);
  expect(answer).toMatchObject({
    ok: true,
    source: {
      name: 'client.csv',
      bytes: bytes.length,
      sha256: createHash('sha256').update(bytes).digest('hex'),
      ...expected,
      ...(expected.kind === 'binary' && { data: bytes }),
    },
  });
});

test('reads up to the cap, also when the file grows meanwhile', async () => {
  const growing = (length: number) => ({
    async read(buffer: Buffer, _offset: number, wanted: number, position: number) {
      // One read gives at most 700,000 bytes, so 2,000,000 bytes need at least three reads, and a
      // reader that trusted a single read would come up short.
      const bytesRead = Math.max(0, Math.min(wanted, 700_000, length - position));
      return { buffer: buffer.fill(position % 251, 0, bytesRead), bytesRead };
    },
  });
  const read = (length: number) =>
    readUpTo(growing(length) as never, 2_000_000).then((bytes) => bytes?.length);
  expect(await read(2_000_000)).toBe(2_000_000);
  // An endless file passes the cap, so readUpTo gives null and the optional chaining makes it
  // undefined.
  expect(await read(Number.POSITIVE_INFINITY)).toBeUndefined();

  writeFileSync(join(folder, 'client.csv'), Buffer.alloc(10_000_001));
  expect(await page.ask(DESKTOP_CHANNELS.openIntakeSource, ['text'])).toEqual({
    ok: false,
    reason: 'too_large',
  });
});
