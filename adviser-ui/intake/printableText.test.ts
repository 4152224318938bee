import { expect, test } from 'vitest';
import { excerptAround, printableLine } from './printableText.ts';

test.each([
  ['\t a \n\n b\u00A0 ', 'a b'],
  ['x'.repeat(20), 'x'.repeat(20)],
  ['x'.repeat(21), `${'x'.repeat(19)}…`],
  // A character of two code units is not cut in half, and an escape sequence that does not fit is
  // left out.
  [`${'x'.repeat(18)}😀😀`, `${'x'.repeat(18)}…`],
  [`${'x'.repeat(17)}\u202E`, `${'x'.repeat(17)}…`],
  ['a\u202Eb\0', 'a\\u202Eb\\u0000'],
])('%j is shown as %j', (text, shown) => {
  expect(printableLine(text, 20)).toBe(shown);
});

test('a quotation has the match in its middle', () => {
  const [before, after] = ['a'.repeat(72), 'b'.repeat(72)];
  const text = `a${before}ProjectionLab${after}b`;
  expect(excerptAround(text, 73, 13)).toBe(`…${before}ProjectionLab${after}…`);
  expect(excerptAround('from eMoney\n\n2026', 5, 6)).toBe('from eMoney 2026');
  expect(excerptAround('y'.repeat(161), 0, 161)).toBe(`${'y'.repeat(159)}…`);
  const emoji = `${'😀'.repeat(60)}eMoney${'😀'.repeat(60)}`;
  expect(excerptAround(emoji, 120, 6).isWellFormed()).toBe(true);
});
