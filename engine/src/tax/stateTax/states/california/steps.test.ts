import { expect, test } from 'vitest';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

const household = [
  distribution({ sourceKind: 'militaryRetirement', federallyIncludedAmount: 15_000 }),
  distribution({
    ownerPersonId: 'ben',
    sourceKind: 'militaryRetirement',
    federallyIncludedAmount: 15_000,
  }),
  distribution({ sourceKind: 'militarySurvivor', federallyIncludedAmount: 8_000 }),
];

test.each([
  [2026, 'marriedFilingJointly', 250_000, 28_000],
  [2026, 'marriedFilingJointly', 250_001, 0],
  [2026, 'single', 125_001, 0],
  [2030, 'marriedFilingJointly', 100_000, 0],
] as const)(
  'military pay exempt in California in %d, %s with an AGI of %d',
  (year, stateFilingStatus, federalAgi, exempt) => {
    const facts = { stateFilingStatus, federalAgi };
    expect(retirementRelief(recordOf('CA', year), household, facts, year)).toStrictEqual([exempt]);
  },
);
