import { expect, test } from 'vitest';
import { packForYear } from '../params/packForYear.ts';
import { taxableSocialSecurity } from './taxableSocialSecurity.ts';

const { pack } = packForYear(2026);

// The amounts are other income, benefits, tax-exempt interest, the foreign add-back, and the part
// of the benefits that IRC § 86 makes taxable.
test.each([
  ['single', 15_000, 20_000, 0, 0, 0],
  ['single', 17_000, 20_000, 0, 0, 1_000],
  ['single', 24_000, 20_000, 0, 0, 4_500],
  ['single', 24_100, 20_000, 0, 0, 4_585],
  ['single', 90_000, 20_000, 0, 0, 17_000],
  ['single', 10_000, 20_000, 6_000, 1_000, 1_000],
  ['single', 17_000, 20_000, -6_000, -1_000, 1_000],
  ['single', 90_000, 0, 0, 0, 0],
  ['marriedFilingJointly', 22_000, 20_000, 0, 0, 0],
  ['marriedFilingJointly', 34_000, 20_000, 0, 0, 6_000],
  ['marriedFilingJointly', 42_000, 4_000, 0, 0, 2_000],
] as const)(
  '%s: %d of other income and %d of benefits',
  (status, income, benefits, exempt, foreign, taxable) => {
    expect(taxableSocialSecurity(pack, status, income, benefits, exempt, foreign)).toBeCloseTo(
      taxable,
      9,
    );
  },
);
