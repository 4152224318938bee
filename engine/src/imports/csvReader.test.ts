import { expect, test } from 'vitest';
import { parseCsv } from './csvReader.ts';
import { MAX_CSV_FIELDS_PER_ROW } from './importLimits.ts';

test.each([
  ['cells keep their blanks', 'a, b ,\n', [['a', ' b ', '']], [1]],
  ['every kind of line end', 'a\r\nb\rc\nd', [['a'], ['b'], ['c'], ['d']], [1, 2, 3, 4]],
  ['blank rows count, but are left out', '\uFEFFa\n\n , \nb', [['a'], ['b']], [1, 4]],
  ['a quoted value', '"Smith, ""Al""\nJr",2\nb', [['Smith, "Al"\nJr', '2'], ['b']], [1, 2]],
  ['text after a quoted part', '"a"b,c', [['ab', 'c']], [1]],
  ['a quote within a cell', '7/8" pipe,1', [['7/8" pipe', '1']], [1]],
])('%s', (_, text, rows, sourceLines) => {
  expect(parseCsv(text)).toEqual({ ok: true, rows, sourceLines });
});

test.each([
  ['\n , \n', 'File is empty.'],
  ['a,"b ""c\nd', 'File ends inside a quoted value. It looks truncated or corrupted.'],
  [
    `a\n${','.repeat(MAX_CSV_FIELDS_PER_ROW)}`,
    'A row has too many columns to be a supported export.',
  ],
])('%j is refused', (text, message) => {
  expect(parseCsv(text)).toEqual({ ok: false, message });
});

test('a file with more rows than a window can list is refused', () => {
  const message = 'File has too many rows to be a supported export.';
  expect(parseCsv('Savings,5\n'.repeat(20_000))).toEqual({ ok: false, message });
});
