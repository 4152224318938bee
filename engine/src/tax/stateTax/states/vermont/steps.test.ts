import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution, singleIn2026 } from '../../testing/stateTaxYear.ts';
import { vermontTaxBeforeCredits } from './steps.ts';

const single: StateHouseholdFacts = {
  stateFilingStatus: 'single',
  federalAgi: 60_000,
  federallyIncludedSocialSecurity: 8_000,
};
const csrs = distribution({
  sourceKind: 'federalCivilService',
  planSystemCode: 'CSRS',
  federallyIncludedAmount: 30_000,
});
const military = distribution({
  sourceKind: 'militaryRetirement',
  federallyIncludedAmount: 20_000,
});

// 32 V.S.A. § 5830e; for one person, the exclusions fall to 0 between 55,000 and 65,000, and that
// of military pay between 125,000 and 175,000.
test.each<[string, RetirementDistributionFact[], StateHouseholdFacts, (number | string)[]]>([
  ['half of 10,000', [csrs], { vermontRetirementElection: 'civilService' }, [5_000]],
  ['half of Social Security', [csrs], { vermontRetirementElection: 'socialSecurity' }, [4_000]],
  ['nothing without the election', [csrs, military], {}, [0, 'vt-retirement-facts-unknown']],
  ['military pay where no election matters', [military], { federalAgi: 70_000 }, [20_000]],
  ['half of it at 150,000', [military], { federalAgi: 150_000 }, [10_000]],
])('Vermont excludes %s', (_, rows, facts, expected) => {
  expect(retirementRelief(recordOf('VT'), rows, { ...single, ...facts })).toEqual(expected);
});

test.each<[string, StateHouseholdFacts, (number | string)[]]>([
  ['below the threshold nothing is missing', { federalAgi: 150_000 }, [335]],
  ['above it the adjustment is', { federalAgi: 200_000 }, [335, 'vt-minimum-tax-incomplete']],
  [
    'the minimum tax is 3 % of income without U.S. interest',
    { federalAgi: 200_000, vermontUsObligationAdjustment: 10_000 },
    [5_700],
  ],
])('%s', (_, householdFacts, expected) => {
  const { tax, warnings } = vermontTaxBeforeCredits({
    record: recordOf('VT'),
    input: singleIn2026,
    options: { householdFacts: { stateFilingStatus: 'single', ...householdFacts } },
    taxableIncome: 10_000,
    tax: 335,
  });
  expect([tax, ...warnings.map(({ code }) => code)]).toEqual(expected);
});
