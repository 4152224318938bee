import { describe, expect, test } from 'vitest';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { HIGH_AGI_FEDERAL_DEDUCTION_ADDBACK } from './figures.ts';
import { coloradoHighAgiFederalDeductionAddback } from './steps.ts';

const colorado = recordOf('CO');
const single: StateHouseholdFacts = {
  stateFilingStatus: 'single',
  federalAgi: 75_000,
  federallyIncludedSocialSecurity: 0,
};

function withSocialSecurity(included: number, facts: StateHouseholdFacts = {}) {
  return {
    ...single,
    federallyIncludedSocialSecurity: included,
    recipientSocialSecurity: [
      {
        ownerPersonId: 'ann',
        grossSocialSecurity: 40_000,
        grossRailroadTier1: 0,
        federallyIncludedSocialSecurity: included,
      },
    ],
    ...facts,
  };
}

const pensionAt = (recipientAgeYears: number, federallyIncludedAmount: number) =>
  distribution({
    sourceKind: 'ordinaryPrivatePension',
    federallyIncludedAmount,
    recipientAgeYears,
  });

// C.R.S. § 39-22-104(4)(f): 24,000 from 65 and 20,000 from 55, Social Security included.
describe('Colorado subtracts', () => {
  test.each([
    ['all Social Security from 65', [pensionAt(67, 20_000)], withSocialSecurity(30_000), [30_000]],
    [
      'a pension up to what is left of the cap',
      [pensionAt(67, 20_000)],
      withSocialSecurity(10_000),
      [24_000],
    ],
    [
      'all Social Security from 55 at a moderate income',
      [pensionAt(60, 10_000)],
      withSocialSecurity(25_000),
      [25_000],
    ],
    [
      'else only up to the cap',
      [pensionAt(60, 10_000)],
      withSocialSecurity(25_000, { federalAgi: 75_001 }),
      [20_000],
    ],
    [
      'by the lower limit for a surviving spouse',
      [pensionAt(60, 10_000)],
      withSocialSecurity(25_000, {
        federalAgi: 90_000,
        stateFilingStatus: 'qualifyingSurvivingSpouse',
      }),
      [20_000],
    ],
    ['nothing before 55', [pensionAt(54, 10_000)], single, [0]],
    [
      'what a young survivor receives',
      [{ ...pensionAt(40, 10_000), deathOrDisabilitySurvivorUnder55: true }],
      single,
      [10_000],
    ],
    [
      'military pay once, before 55 and after',
      [
        distribution({
          sourceKind: 'militaryRetirement',
          federallyIncludedAmount: 18_000,
          recipientAgeYears: 50,
        }),
        distribution({
          ownerPersonId: 'ben',
          sourceKind: 'militaryRetirement',
          federallyIncludedAmount: 18_000,
          recipientAgeYears: 60,
        }),
      ],
      single,
      [33_000],
    ],
    [
      'railroad benefits beside the cap',
      [
        pensionAt(67, 30_000),
        distribution({ sourceKind: 'railroadTier1', federallyIncludedAmount: 9_000 }),
      ],
      single,
      [33_000],
    ],
    [
      'nothing for want of federal AGI',
      [pensionAt(67, 20_000)],
      { stateFilingStatus: 'single' as const },
      [0, 'co-ss-pension-facts-missing'],
    ],
    [
      'by an age stated for the household alone',
      [{ ...pensionAt(0, 20_000), recipientAgeKnown: false }],
      { ...single, ownerStateTaxFacts: [{ ownerPersonId: 'ann', recipientAgeYears: 70 }] },
      [20_000],
    ],
  ])('%s', (_, rows, facts, expected) => {
    expect(retirementRelief(colorado, rows, facts)).toStrictEqual(expected);
  });
});

test.each([
  [299_999, false, 0],
  [300_000, false, 15_100],
  [300_000, true, 14_100],
])('at an AGI of %d (joint: %s) Colorado adds back %d', (federalAgi, joint, addback) => {
  const { taxableIncomeDelta } = coloradoHighAgiFederalDeductionAddback(
    inYear(HIGH_AGI_FEDERAL_DEDUCTION_ADDBACK, 2026),
    federalAgi,
    joint,
    16_100,
  );
  expect(taxableIncomeDelta).toBe(addback);
});
