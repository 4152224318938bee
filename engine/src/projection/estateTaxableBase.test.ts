import { expect, test } from 'vitest';
import { estateTraditionalTaxableBase } from './estateTaxableBase.ts';

test.each([
  [60, 100, 30, 42],
  [60, 0, 30, 60],
  [60, 100, 150, 0],
])(
  'of %d in accounts of %d with a basis of %d, heirs are taxed on %d',
  (gross, all, basis, taxed) => {
    expect(estateTraditionalTaxableBase(gross, all, basis)).toBe(taxed);
  },
);
