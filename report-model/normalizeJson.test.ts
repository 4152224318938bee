import { expect, test } from 'vitest';
import { normalizeJson } from './normalizeJson.ts';

test.each([
  [
    { b: 1, a: { d: null, c: undefined } },
    { a: { d: null }, b: 1 },
  ],
  [
    { b: [2, undefined, Number.NaN], a: Number.POSITIVE_INFINITY },
    { a: null, b: [2, null, null] },
  ],
  [
    { z: 10n, Z: '−0.50', é: true },
    { Z: '−0.50', z: '10', é: true },
  ],
])('%o has one form', (value, expected) => {
  expect(JSON.stringify(normalizeJson(value))).toBe(JSON.stringify(expected));
});
