import { describe, expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { inYear } from '../../records/byYear.ts';
import type { PricedCredit } from '../../stateTaxTypes.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { coupleIn2026, distribution } from '../../testing/stateTaxYear.ts';
import { UTAH_RETIREMENT_CREDITS } from './figures.ts';
import {
  utahNonrefundableCredit,
  utahRetirementCredit,
  utahSelectNonrefundableCredit,
  utahSocialSecurityCredit,
} from './steps.ts';

const config = inYear(UTAH_RETIREMENT_CREDITS, 2026);
const creditAndWarnings = ({ taxCredit, warnings }: PricedCredit) => [
  taxCredit,
  ...warnings.map(({ code }) => code),
];

test.each<[string, RetirementDistributionFact[], (number | string)[]]>([
  [
    'contributions taxed by another state once',
    [6_000, 6_000].map((federallyIncludedAmount) =>
      distribution({
        accountId: 'plan',
        qualifiedPlanType: '401a',
        federallyIncludedAmount,
        knownPreviouslyTaxedBasis: 10_000,
      }),
    ),
    [10_000],
  ],
  ['nothing of a 401(k)', [distribution({ qualifiedPlanType: '401k' })], [0]],
  [
    'no railroad benefit larger than what was paid',
    [
      distribution({
        sourceKind: 'railroadTier2',
        federallyIncludedAmount: 5_000,
        grossDistribution: 4_000,
      }),
    ],
    [0, 'ut-rrb-inclusion-inconsistent'],
  ],
])('Utah subtracts %s', (_, rows, expected) => {
  expect(retirementRelief(recordOf('UT'), rows)).toEqual(expected);
});

describe('credits', () => {
  const facts = { utahMagi: 40_000, filingStatus: 'marriedFilingJointly', config } as const;
  test.each<[string, object, (number | string)[]]>([
    ['two claimants born in time', {}, [700]],
    ['nobody born in time, whatever is missing', { claimantDatesOfBirth: ['1953-01-01'] }, [0]],
    ['an unknown income', { utahMagi: undefined }, [0, 'ut-retirement-credit-incomplete']],
    [
      'an inexact date',
      { claimantDatesOfBirth: ['1950-1-1'] },
      [0, 'ut-retirement-credit-dob-inexact'],
    ],
  ])('retirement: %s', (_, changes, expected) => {
    const claimantDatesOfBirth = ['1950-01-01', '1952-12-31'];
    const credit = utahRetirementCredit({ ...facts, claimantDatesOfBirth, ...changes });
    expect(creditAndWarnings(credit)).toEqual(expected);
  });

  test('Social Security: the tax on it, less with income above 90,000', () => {
    const creditAt = (utahMagi: number) =>
      utahSocialSecurityCredit({
        ...facts,
        utahMagi,
        taxRate: 0.0445,
        socialSecurityIncludedInUtahTaxableIncome: 20_000,
      }).taxCredit;
    expect(creditAt(90_000)).toBeCloseTo(890);
    expect(creditAt(100_000)).toBeCloseTo(640);
  });

  const offered = {
    militaryCredit: 200,
    retirementCredit: 1_000,
    socialSecurityCredit: 300,
    retirementComplete: true,
    socialSecurityAndMilitaryComplete: true,
    election: undefined,
    apportionment: undefined,
    precreditUtahTax: 5_000,
  };
  test.each<[string, object, (number | string)[]]>([
    ['the larger one', {}, [1_000]],
    ['the elected one', { election: 'socialSecurityAndMilitary' }, [500]],
    ['never more than the tax', { precreditUtahTax: 300, apportionment: 0.4 }, [300]],
    ['its share of a part year', { precreditUtahTax: 500, apportionment: 0.4 }, [400]],
    [
      'none where one is unknown',
      { socialSecurityAndMilitaryComplete: false },
      [0, 'ut-credit-election-incomplete'],
    ],
    [
      'the elected one though the other is unknown',
      { socialSecurityAndMilitaryComplete: false, election: 'retirement' },
      [1_000],
    ],
  ])('the household gets %s', (_, changes, expected) => {
    const credit = utahSelectNonrefundableCredit({ ...offered, ...changes });
    expect(creditAndWarnings(credit)).toEqual(expected);
  });
});

// A couple with 20,000 of taxable Social Security, of which 4.45 % are 890, and military pay.
test.each<[string, StateHouseholdFacts, RetirementDistributionFact[], (number | string)[]]>([
  ['Social Security and military pay together', {}, [], [1_335]],
  ['the retirement credit elected', { utahCreditElection: 'retirement' }, [], [900]],
  [
    'no more Social Security than is taxed',
    {
      socialSecurityIncludedInUtahTaxableIncome: 20_001,
      utahCreditElection: 'socialSecurityAndMilitary',
    },
    [],
    [0, 'ut-ss-credit-base-exceeds-taxable-ss', 'ut-credit-election-incomplete'],
  ],
  [
    'nothing where railroad benefits may be in it',
    {},
    [distribution({ sourceKind: 'railroadTier1', federallyIncludedAmount: 5_000 })],
    [0, 'ut-ss-credit-incomplete', 'ut-ss-rrb-overlap-unknown', 'ut-credit-election-incomplete'],
  ],
  [
    'the income test without railroad benefits',
    {
      federalAgi: 95_000,
      railroadRetirementSocialSecurityOverlapIncludedInUtahTaxableIncome: 0,
    },
    [distribution({ sourceKind: 'railroadTier1', federallyIncludedAmount: 5_000 })],
    [1_335],
  ],
])('a year’s credit: %s', (_, facts, rows, expected) => {
  const military = distribution({
    sourceKind: 'militaryRetirement',
    federallyIncludedAmount: 10_000,
  });
  const credit = utahNonrefundableCredit({
    record: recordOf('UT'),
    input: coupleIn2026,
    options: {
      taxableSocialSecurityOverride: 20_000,
      retirementDistributions: [military, ...rows],
      householdFacts: {
        stateFilingStatus: 'marriedFilingJointly',
        claimantDatesOfBirth: ['1950-01-01', '1951-01-01'],
        federalAgi: 32_000,
        interestExcludedFromFederalAgi: 0,
        utahSection59_10_114Additions: 0,
        socialSecurityIncludedInUtahTaxableIncome: 20_000,
        ...facts,
      },
    },
    taxableIncome: 100_000,
    tax: 4_450,
  });
  expect(creditAndWarnings(credit)).toEqual(expected);
});
