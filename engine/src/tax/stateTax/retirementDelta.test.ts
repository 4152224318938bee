import { describe, expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { modeledStateCodes, stateParamsFor } from './records/stateParams.ts';
import { characterizedRetirementDelta } from './retirementDelta.ts';
import { distribution } from './testing/stateTaxYear.ts';

const householdFacts: StateHouseholdFacts = {
  stateFilingStatus: 'single',
  federalAgi: 60_000,
  federallyIncludedSocialSecurity: 0,
  householdGrossSocialSecurity: 0,
  householdGrossRailroadBenefits: 30_000,
  missouriIncome: 60_000,
  vermontRetirementElection: 'civilService',
};

function reliefIn(code: string, rows: readonly RetirementDistributionFact[], year = 2026): number {
  const record = stateParamsFor(code, year);
  if (record === undefined) throw new Error(`no record for ${code}`);
  const { taxableIncomeDelta } = characterizedRetirementDelta(
    record,
    rows,
    [70],
    { householdFacts },
    {
      year,
      joint: false,
      married: false,
      federal: () => ({ agi: 60_000, seniorDeduction: 0 }),
    },
  );
  return 0 - taxableIncomeDelta;
}

const taxingStates = modeledStateCodes().filter((code) => stateParamsFor(code, 2026)?.hasIncomeTax);

test.each(taxingStates)('%s leaves railroad benefits untaxed, and subtracts them once', (code) => {
  const railroad = (['railroadTier1', 'railroadTier2', 'railroadRetirementAct'] as const).map(
    (sourceKind) => distribution({ sourceKind, federallyIncludedAmount: 10_000 }),
  );
  expect(reliefIn(code, railroad)).toBe(30_000);
});

describe('a state with rules before the shared ones', () => {
  const military = distribution({
    sourceKind: 'militaryRetirement',
    federallyIncludedAmount: 30_000,
  });
  test.each([
    // Cal. Rev. & Tax. Code § 17132.9, through 2029.
    ['CA', 2026, [military], 20_000],
    ['CA', 2030, [military], 0],
    // Below 65 by the military exclusion, from 65 by the general one.
    ['GA', 2027, [{ ...military, recipientAgeYears: 60 }], 30_000],
    ['GA', 2027, [military], 30_000],
    ['RI', 2026, [distribution({ federallyIncludedAmount: 9_000 })], 0],
    [
      'RI',
      2026,
      [distribution({ sourceKind: 'stateLocalPublic', federallyIncludedAmount: 9_000 })],
      9_000,
    ],
  ])('%s in %d', (code, year, rows, relief) => {
    expect(reliefIn(code, rows, year)).toBe(relief);
  });
});
