/*
 * Checks that an encrypted cell opens only with its own key, in its own place and with every byte
 * intact. Most cases encrypt a text for one fixed place, change a single thing and expect a
 * particular complaint. A stored cell guards the format itself, and the last case covers the move
 * from legacy cells to bound ones.
 */
import { expect, test } from 'vitest';
import { legacyCell } from '../library/testing/legacyCell.ts';
import { TEST_KEY } from '../library/testing/testLibrary.ts';
import { type CiphertextContext, decryptDoc, encryptDoc, migrateLegacyDoc } from './sealedCell.ts';

const PLACE: CiphertextContext = {
  database: 'library',
  table: 'clients',
  rowId: 'miller',
  field: 'meta',
  type: 'clients-metadata-json',
};
const TEXT = '{"name":"Müller"}';

test('a cell that was written long ago opens', () => {
  // Fixed bytes, not made by `encryptDoc`. If a label, a version or the order of the bound data
  // changed, the round trips below would still pass, but this cell would no longer open.
  const stored = 'WlFDRQHOiVX7/QAemgaJlJr1B3QlNK1/HRt/jQ7Bs6vi/7vVQDedWe6yUy2NzvQ7w6Xz';
  expect(decryptDoc(TEST_KEY, Buffer.from(stored, 'base64'), PLACE)).toBe(TEXT);
});

test('a text comes back from its own place, and no two cells are alike', () => {
  for (const text of ['', TEXT, '\ufeff😀\n']) {
    const cell = encryptDoc(TEST_KEY, text, PLACE);
    // The header has 5 bytes of prefix, 12 of IV and 16 of tag, 33 in all. GCM adds no padding, so
    // an empty text gives exactly 33 bytes, and the last text, with 8 bytes in UTF-8, gives 41.
    expect(cell).toHaveLength(33 + Buffer.byteLength(text));
    expect(cell).not.toEqual(encryptDoc(TEST_KEY, text, PLACE));
    expect(decryptDoc(TEST_KEY, cell, PLACE)).toBe(text);
  }
});

// Each case replaces one part of the place, which shows that every part is bound to the cell.
test.each([
  { database: 'audit-ledger' as const },
  { table: 'plans' },
  { rowId: 'smith' },
  { field: 'doc' },
  { type: 'plan-document-json' },
])('a cell does not open with %o', (otherPlace) => {
  const cell = encryptDoc(TEST_KEY, TEXT, PLACE);
  const open = () => decryptDoc(TEST_KEY, cell, { ...PLACE, ...otherPlace });
  expect(open).toThrow('ciphertext authentication failed');
});

test('a cell does not open with another key, or with any byte of it changed or missing', () => {
  const cell = encryptDoc(TEST_KEY, TEXT, PLACE);
  // Works only while the first byte of the test key is not 0 already.
  const otherKey = TEST_KEY.with(0, 0);
  expect(() => decryptDoc(otherKey, cell, PLACE)).toThrow('ciphertext authentication failed');
  for (let index = 0; index < cell.length; index += 1) {
    // The first 5 bytes are the prefix, which is compared before anything is decrypted. A change
    // in the IV, tag or ciphertext shows only when the tag is checked.
    const complaint = index < 5 ? 'unsupported ciphertext envelope' : 'authentication failed';
    const changed = Buffer.from(cell);
    changed[index] = (changed[index] as number) ^ 1;
    expect(() => decryptDoc(TEST_KEY, changed, PLACE)).toThrow(complaint);
    expect(() => decryptDoc(TEST_KEY, cell.subarray(0, index), PLACE)).toThrow(
      index < 33 ? 'unsupported ciphertext envelope' : 'authentication failed',
    );
  }
});

test('a place without a name is a fault of the program, not of the cell', () => {
  const nowhere = { ...PLACE, rowId: '' };
  // The name must be `Error`, because a `CiphertextAuthError` would make `orNull` treat a mistake
  // in the program as a damaged record.
  const complaint = expect.objectContaining({
    name: 'Error',
    message: 'invalid ciphertext context',
  });
  expect(() => encryptDoc(TEST_KEY, TEXT, nowhere)).toThrow(complaint);
  expect(() => decryptDoc(TEST_KEY, encryptDoc(TEST_KEY, TEXT, PLACE), nowhere)).toThrow(complaint);
});

test('a legacy cell is bound to its place, and nothing else is taken for one', () => {
  const legacy = legacyCell(TEST_KEY, TEXT);
  const migrate = (cell: Uint8Array) => migrateLegacyDoc(TEST_KEY, cell, PLACE);
  expect(decryptDoc(TEST_KEY, migrate(legacy), PLACE)).toBe(TEXT);
  expect(() => migrate(migrate(legacy))).toThrow('received a versioned ciphertext');
  // A legacy cell has no prefix, only 12 bytes of IV and 16 of tag before the ciphertext. So 27
  // bytes are too short to try, while 30 are tried and fail at the tag.
  expect(() => migrate(legacy.subarray(0, 27))).toThrow('invalid legacy ciphertext');
  expect(() => migrate(legacy.subarray(0, 30))).toThrow('legacy ciphertext authentication failed');
  expect(() => decryptDoc(TEST_KEY, legacy, PLACE)).toThrow('unsupported ciphertext envelope');
});
