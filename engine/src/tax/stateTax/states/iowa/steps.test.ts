import { describe, expect, test } from 'vitest';
import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { IOWA_ALTERNATE_TAX } from './figures.ts';
import { iowaAlternateOrMinimumTax } from './steps.ts';

const survivor = { cause: 'death', decedentWouldQualify: true } as const;

// Iowa Code § 422.7.
test.each<[string, Partial<RetirementDistributionFact>, (number | string)[]]>([
  ['from 55', { recipientAgeYears: 55 }, [9_000]],
  ['not before', { recipientAgeYears: 54.9 }, [0]],
  ['before, to the disabled', { recipientAgeYears: 40, recipientDisabled: true }, [9_000]],
  ['before, to a spouse', { recipientAgeYears: 40, ...survivor, survivorSpouse: true }, [9_000]],
  ['before, not to any heir', { recipientAgeYears: 40, ...survivor }, [0]],
  ['military pay at any age', { sourceKind: 'militaryRetirement', recipientAgeYears: 40 }, [9_000]],
  ['railroad benefits once', { sourceKind: 'railroadTier1' }, [9_000]],
  ['not at an unknown age', { recipientAgeKnown: false }, [0, 'ia-retirement-age-unknown']],
  [
    'not from an unknown source',
    { sourceKind: 'unknownPublic' },
    [0, 'ia-retirement-source-unknown'],
  ],
])('Iowa exempts retirement income %s', (_, facts, expected) => {
  const row = distribution({ federallyIncludedAmount: 9_000, ...facts });
  expect(retirementRelief(recordOf('IA'), [row])).toStrictEqual(expected);
});

interface LowIncome {
  readonly filingStatus: StateFilingStatus;
  readonly testNetIncome?: number;
  readonly senior?: boolean;
  readonly facts?: StateHouseholdFacts;
}

// The thresholds of Iowa Code § 422.5 are 9,000 for single filers and 13,500 for couples, or 24,000
// and 32,000 for the aged.
describe('the tax of a low income, 5,000 by the ordinary rate', () => {
  const apart = { iowaSpouseNolCarryElection: false, iowaCombinedSpouseTestNetIncome: 33_500 };
  test.each<[string, LowIncome, number, readonly string[]]>([
    ['takes a single filer’s income to the threshold only', single(12_000), 3_000, []],
    ['and to a higher one from 65', { ...single(25_000), senior: true }, 1_000, []],
    ['is never more than the ordinary', single(40_000), 5_000, []],
    [
      'is none for a couple up to the threshold',
      { filingStatus: 'marriedFilingJointly', testNetIncome: 13_500 },
      0,
      [],
    ],
    [
      'is 4.3 % above it',
      {
        filingStatus: 'marriedFilingJointly',
        testNetIncome: 33_500,
        facts: { iowaSpouseNolCarryElection: false },
      },
      860,
      [],
    ],
    [
      'is divided between spouses who file apart',
      {
        filingStatus: 'marriedFilingSeparately',
        testNetIncome: 20_000,
        facts: { ...apart, iowaSpouseTaxableIncome: 30_000 },
      },
      215,
      [],
    ],
    [
      'is not divided by guess',
      { filingStatus: 'marriedFilingSeparately', testNetIncome: 20_000, facts: apart },
      5_000,
      ['iowaSpouseTaxableIncome', 'iowaTaxableIncome'],
    ],
    [
      'stays the ordinary for a dependent of somebody with more',
      {
        ...single(12_000),
        facts: {
          iowaClaimedAsDependent: true,
          iowaClaimantTestNetIncome: 90_000,
          iowaClaimantJointThreshold: true,
        },
      },
      5_000,
      [],
    ],
    [
      'stays the ordinary while the income is unknown',
      { filingStatus: 'single' },
      5_000,
      ['iowaTestNetIncome'],
    ],
  ])('%s', (_, { filingStatus, testNetIncome, senior = false, facts }, tax, missingFacts) => {
    const priced = iowaAlternateOrMinimumTax({
      ordinaryTax: 5_000,
      filingStatus,
      testNetIncome,
      seniorForThreshold: senior,
      config: inYear(IOWA_ALTERNATE_TAX, 2026),
      householdFacts: { iowaClaimedAsDependent: false, ...facts },
      taxableIncome: 10_000,
    });
    expect(priced.tax).toBeCloseTo(tax, 9);
    expect(priced.warnings.flatMap((warning) => warning.missingFacts)).toStrictEqual(missingFacts);
  });
});

function single(testNetIncome: number): LowIncome {
  return { filingStatus: 'single', testNetIncome };
}
