/*
 * Checks that 2026 offers six rates, and that a stored rate adds a seventh only when it is not
 * among them.
 */
import { expect, test } from 'vitest';
import { bracketOptions } from './bracketOptions.ts';

test.each([
  [null, []],
  [24, []],
  [37, ['37% (top bracket; nothing above it to fill)']],
  [25, ['25% (not a published rate)']],
])('offers the brackets of 2026 that can be filled, and a stored rate of %s', (current, extra) => {
  const labels = bracketOptions(2026, current).map(({ label }) => label);
  expect(labels).toEqual(['10%', '12%', '22%', '24%', '32%', '35%', ...extra]);
});
