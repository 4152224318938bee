/*
 * Tests the limits on JSON text in an archive: how nesting depth is counted, how deep a text may
 * be, how long a line may be, and what empty or broken bytes give.
 */
import { expect, test } from 'vitest';
import { COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES } from './archiveLimits.ts';
import { encodeJsonlLine, jsonNestingDepth, parseJsonComponentBytes } from './componentText.ts';

const nested = (lists: number, inside: string) =>
  Buffer.from(`${'['.repeat(lists)}${inside}${']'.repeat(lists)}`);

// Scalars count as a level, so `{"a":1}` has depth 2. Brackets within strings do not count, even
// after an escaped quote.
test.each([
  ['{}', 1],
  ['{"a":1}', 2],
  ['[[],{"a":[]}]', 3],
  ['"[[["', 1],
  [String.raw`["\"[[", 1]`, 2],
])('%s is %i deep', (text, depth) => {
  expect(jsonNestingDepth(Buffer.from(text))).toBe(depth);
});

test('63 lists around a number are read, and 64 are refused', () => {
  expect(parseJsonComponentBytes(nested(63, '1'))).toBeTruthy();
  // The innermost list is empty, so the depth is 64, as with 63 lists around a number.
  expect(parseJsonComponentBytes(nested(64, ''))).toBeTruthy();
  expect(() => parseJsonComponentBytes(nested(64, '1'))).toThrow('resource_limit');
  expect(() => encodeJsonlLine(JSON.parse(nested(64, '1').toString()))).toThrow('resource_limit');
});

test('a line has two MiB with its line feed, and no byte more', () => {
  // Leaves three bytes for the two quotes and the line feed.
  const text = 'x'.repeat(COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES - 3);
  expect(encodeJsonlLine(text)).toHaveLength(COMPLETE_EXPORT_MAX_JSONL_LINE_BYTES);
  expect(() => encodeJsonlLine(`${text}x`, { position: 3 })).toThrow(
    expect.objectContaining({ code: 'resource_limit', position: 3 }),
  );
});

test('no bytes are nothing, and broken ones are refused', () => {
  expect(parseJsonComponentBytes(Buffer.alloc(0))).toBeNull();
  expect(() => parseJsonComponentBytes(Buffer.from('{"a":'))).toThrow('schema_invalid');
});
