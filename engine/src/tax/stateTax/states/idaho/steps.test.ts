import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';

const couple: StateHouseholdFacts = {
  stateFilingStatus: 'marriedFilingJointly',
  householdGrossSocialSecurity: 44_736,
  householdGrossRailroadBenefits: 0,
};
const annuity = (facts: Partial<RetirementDistributionFact> = {}) =>
  distribution({
    sourceKind: 'federalCivilService',
    planSystemCode: 'CSRS',
    federallyIncludedAmount: 40_000,
    recipientAgeYears: 66,
    ...facts,
  });
const military = { sourceKind: 'militaryRetirement' } as const;

// Idaho Code § 63-3022A; the ceiling of a couple is 74,736 in 2026.
test.each<[string, Partial<RetirementDistributionFact>, StateHouseholdFacts, (number | string)[]]>([
  ['up to the ceiling less Social Security', {}, {}, [30_000]],
  ['and less railroad benefits', {}, { householdGrossRailroadBenefits: 20_000 }, [10_000]],
  [
    'up to the lower ceiling of one person',
    {},
    { stateFilingStatus: 'headOfHousehold', householdGrossSocialSecurity: 20_000 },
    [29_824],
  ],
  ['nothing to spouses who file apart', {}, { stateFilingStatus: 'marriedFilingSeparately' }, [0]],
  ['to the disabled from 62', { recipientAgeYears: 62, recipientDisabled: true }, {}, [30_000]],
  ['military pay from 62', { ...military, recipientAgeYears: 62 }, {}, [30_000]],
  [
    'military pay of the disabled',
    { ...military, recipientAgeYears: 50, recipientDisabled: true },
    {},
    [30_000],
  ],
  ['no pension of another plan', { planSystemCode: 'FERS' }, {}, [0, 'id-3022a-plan-unproven']],
  ['no IRA', { sourceKind: 'ira' }, {}, [0]],
])('Idaho deducts %s', (_, row, facts, expected) => {
  expect(retirementRelief(recordOf('ID'), [annuity(row)], { ...couple, ...facts })).toStrictEqual(
    expected,
  );
});

test('without the household’s benefits nothing is deducted', () => {
  const facts = { stateFilingStatus: 'single' } as const;
  expect(retirementRelief(recordOf('ID'), [annuity()], facts)).toStrictEqual([
    0,
    'id-retirement-facts-incomplete',
  ]);
});
