import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { recordOf, reliefAndWarnings, retirementRelief } from '../../testing/retirementRelief.ts';
import { coupleIn2026, distribution } from '../../testing/stateTaxYear.ts';
import { VIRGINIA_AGE_DEDUCTION } from './figures.ts';
import {
  virginiaAgeDeduction,
  virginiaAgeDeductionClaimants,
  virginiaAgedTaxpayerCount,
} from './steps.ts';

const config = inYear(VIRGINIA_AGE_DEDUCTION, 2026);

const military = (ownerPersonId: string) =>
  distribution({
    ownerPersonId,
    sourceKind: 'militaryRetirement',
    federallyIncludedAmount: 50_000,
  });
const taxedElsewhere = (facts: Partial<RetirementDistributionFact> = {}) =>
  distribution({
    accountId: 'ira',
    federallyIncludedAmount: 6_000,
    priorTaxState: 'NJ',
    knownPreviouslyTaxedBasis: 10_000,
    ...facts,
  });

test.each<[string, RetirementDistributionFact[], (number | string)[]]>([
  ['40,000 of each one’s military pay', [military('ann'), military('bob')], [80_000]],
  [
    'no pension of an unknown kind',
    [distribution({ sourceKind: 'unknownPublic', federallyIncludedAmount: 9_000 })],
    [0, 'va-military-unknown-public'],
  ],
  ['what another state taxed, once', [taxedElsewhere(), taxedElsewhere()], [10_000]],
  ['nothing that Virginia taxed', [taxedElsewhere({ priorTaxState: 'VA' })], [0]],
  ['nothing of its own system', [taxedElsewhere({ planSystemCode: 'VRS' })], [0]],
])('Virginia subtracts %s', (_, rows, expected) => {
  expect(retirementRelief(recordOf('VA'), rows)).toEqual(expected);
});

test.each<[string, StateHouseholdFacts, readonly number[] | undefined, [number, number], number]>([
  ['by birth dates', { claimantDatesOfBirth: ['1939-01-01', '1962-01-01'] }, undefined, [1, 1], 2],
  ['a day too young', { claimantDatesOfBirth: ['1962-01-02'] }, undefined, [0, 0], 0],
  ['by ages', {}, [88, 87, 64], [1, 1], 2],
  ['by the count alone', {}, undefined, [0, 2], 2],
])('claimants of 65 %s', (_, facts, agesAlive, [fullAmount, incomeTested], aged) => {
  const input = { ...coupleIn2026, peopleAged65Plus: 2, agesAlive };
  expect(virginiaAgeDeductionClaimants(config, input, facts)).toEqual({ fullAmount, incomeTested });
  expect(virginiaAgedTaxpayerCount(input, facts)).toBe(aged);
});

test('the age deduction falls with income, but not for the oldest', () => {
  const facts = { config, married: true, adjustedFederalAgi: 80_000 };
  const deductionOf = (fullAmountClaimants: number, incomeTestedClaimants: number) =>
    reliefAndWarnings(
      virginiaAgeDeduction({ ...facts, fullAmountClaimants, incomeTestedClaimants }),
    );
  expect(deductionOf(0, 2)).toEqual([19_000]);
  expect(deductionOf(2, 0)).toEqual([24_000]);
});
