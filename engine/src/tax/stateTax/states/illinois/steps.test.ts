import { expect, test } from 'vitest';
import { inYear } from '../../records/byYear.ts';
import { reliefAndWarnings } from '../../testing/retirementRelief.ts';
import { ILLINOIS_PERSONAL_EXEMPTION } from './figures.ts';
import { illinoisPersonalExemptionAllowance } from './steps.ts';

// 35 ILCS 5/204: 2,925 a person in 2026 and 1,000 in 2029, with 1,000 more from 65.
test.each([
  [2026, true, 500_000, 2, [6_850]],
  [2029, true, 500_000, 2, [3_000]],
  [2029, true, 500_001, 2, [0]],
  [2026, false, 250_001, 1, [0]],
  [2026, false, 50_000, undefined, [0, 'il-exemption-counts-unknown']],
] as const)(
  'Illinois in %d, joint %s, with an AGI of %d and %s taxpayers',
  (year, joint, federalAgi, eligibleTaxpayerCount, expected) => {
    const allowance = illinoisPersonalExemptionAllowance({
      config: inYear(ILLINOIS_PERSONAL_EXEMPTION, year),
      joint,
      federalAgi,
      eligibleTaxpayerCount,
      eligibleDependentCount: 0,
      age65Count: 1,
    });
    expect(reliefAndWarnings(allowance)).toStrictEqual(expected);
  },
);
