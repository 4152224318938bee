/*
 * Checks the personal exemption directly, and the retirement relief through the whole Connecticut
 * record. The cases sit on and just beside the limits, where rounding up and inclusive bounds
 * decide the result.
 */
import { expect, test } from 'vitest';
import { inYear } from '../../records/byYear.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { CONNECTICUT_PERSONAL_EXEMPTIONS } from './figures.ts';
import { connecticutPersonalExemption } from './steps.ts';

// Conn. Gen. Stat. § 12-702: 1,000 less for each 1,000 of income that has begun above a limit.
test.each([
  ['single', 30_000, 15_000],
  ['single', 30_500, 14_000],
  ['single', 31_000, 14_000],
  ['single', 31_001, 13_000],
  ['single', 44_001, 0],
  ['marriedFilingJointly', 50_000, 22_000],
  ['headOfHousehold', 38_000, 19_000],
  ['marriedFilingSeparately', 90_000, 0],
] as const)('the exemption of a %s filer with %d', (filingStatus, agi, exemption) => {
  expect(
    connecticutPersonalExemption(inYear(CONNECTICUT_PERSONAL_EXEMPTIONS, 2026), filingStatus, agi),
  ).toBe(exemption);
});

// The pension always adds 10,000. At 75,000 a single filer's IRA adds 10,000 × 0.85 = 8,500, which
// makes 18,500. The negative AGI is treated as 0 and gets the full fraction.
test.each([
  [-5_000, 'single', 20_000],
  [74_999, 'single', 20_000],
  [75_000, 'single', 18_500],
  [100_000, 'single', 10_000],
  [100_000, 'marriedFilingJointly', 18_500],
] as const)(
  'at an AGI of %d Connecticut leaves a %s filer’s pension and part of the IRA',
  (federalAgi, stateFilingStatus, exempt) => {
    // The 7,000 from the Roth account must not show up in any expected amount.
    const rows = [
      distribution({ federallyIncludedAmount: 10_000 }),
      distribution({ federallyIncludedAmount: 7_000, accountTaxTreatment: 'roth' }),
      distribution({ sourceKind: 'ordinaryPrivatePension', federallyIncludedAmount: 10_000 }),
    ];
    const facts = { federalAgi, stateFilingStatus };
    expect(retirementRelief(recordOf('CT'), rows, facts)).toStrictEqual([exempt]);
  },
);
