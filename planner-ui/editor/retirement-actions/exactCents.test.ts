import { expect, test } from 'vitest';
import { asPositiveUsdCents } from '#engine/model/fieldKinds.ts';
import {
  formatPositiveUsdCents,
  nonnegativeDollarsToCents,
  positiveDollarsToCents,
} from './exactCents.ts';

test.each([
  [0, 0, null],
  [0.01, 1, 1],
  [1234.5, 123_450, 123_450],
  [12.345, null, null],
  [10.005, null, null],
  [-5, null, null],
  [null, null, null],
  [Number.NaN, null, null],
  [1e15, null, null],
])(
  'turns %s dollars into cents only where they are the same amount',
  (dollars, cents, positive) => {
    expect(nonnegativeDollarsToCents(dollars)).toBe(cents);
    expect(positiveDollarsToCents(dollars)).toBe(positive);
  },
);

test('writes cents as dollars', () => {
  expect(formatPositiveUsdCents(asPositiveUsdCents(1_234_567))).toBe('$12,345.67');
});
