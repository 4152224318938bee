/*
 * Checks the amount that a late election must treat as a required distribution, the reasons for
 * refusing to calculate it, and the year in which a birth date reaches the applicable age. The
 * cases start from one valid late election and change a few facts, so that a different answer
 * comes from those facts alone. Amounts are in cents.
 */
import { describe, expect, test } from 'vitest';
import {
  applicableAgeAttainmentYear,
  determineSection402c2j4CatchUp,
  type Section402c2j4Input,
} from './spousalCatchUp.ts';

const evidence = { factsAsOfDate: '2026-06-01', provenance: 'Custodian' };

/** Distributions could wait until 2022 by the spouse's age, and until 2024 by the owner's. */
const lateElection: Section402c2j4Input = {
  accountType: 'traditional',
  transaction: 'affirmativeTreatAsOwnElection',
  preElectionDistributionMethod: 'tenYearRule',
  spouseBirthDate: '1950-03-01',
  decedentBirthDate: '1951-02-01',
  distributionYear: 2026,
  currentYearRmdReferenceBalance: 10_000_000,
  actualPriorYearDistributions: new Map([
    [2024, 0],
    [2025, 0],
  ]),
  actualPreElectionDistributionsCurrentYear: 0,
  currentDistributionOrRemainingInterest: 10_000_000,
  ...evidence,
};

/**
 * A changed map replaces the whole map of `lateElection`; its years are not merged.
 */
const determine = (changes: Partial<Section402c2j4Input>) =>
  determineSection402c2j4CatchUp({ ...lateElection, ...changes });

// With nothing taken, each year's shortfall lowers the next balance: 10,000,000 / 25.5 = 392,157,
// then 9,607,843 / 24.6 = 390,563, then 9,217,280 / 23.7 = 388,915, together 1,171,635. An excess
// does not raise the balance: after 1,000,000 in 2024 the years still ask for 392,157 + 406,504 +
// 421,941 = 1,220,602, of which 220,602 is left.
describe('what 100,000 dollars owe in 2026, when the spouse is 76', () => {
  // Uniform Lifetime Table: 25.5 years at 74, 24.6 at 75 and 23.7 at 76.
  test.each([
    ['nothing was taken', 0, 0, 0, 1_171_635, 1_171_635],
    ['each year was taken', 392_157, 406_504, 0, 421_941, 421_941],
    ['more was taken at first', 1_000_000, 0, 0, 220_602, 220_602],
    ['a part has been taken this year', 392_157, 406_504, 400_000, 421_941, 21_941],
    ['more than enough has been taken this year', 392_157, 406_504, 500_000, 421_941, 0],
  ])('%s', (_, in2024, in2025, in2026, required, remaining) => {
    expect(
      determine({
        actualPriorYearDistributions: new Map([
          [2024, in2024],
          [2025, in2025],
        ]),
        actualPreElectionDistributionsCurrentYear: in2026,
      }),
    ).toEqual({
      status: 'applicable',
      distributionTaxYear: 2026,
      amountTreatedAsCurrentDistributionRmd: required,
      amountActuallyDistributed: in2026,
      remainingToDistributeBeforeElection: remaining,
      ...evidence,
    });
  });

  test('a year of distributions, when it is the first for the spouse', () => {
    expect(determine({ spouseBirthDate: '1953-03-01' })).toMatchObject({
      status: 'applicable',
      // 100,000 dollars divided by 26.5, the table's years at 73.
      amountTreatedAsCurrentDistributionRmd: 377_358,
    });
  });

  // Born in 1955, the owner would have reached 73 in 2028. The answer is an applicable zero,
  // whereas a spouse born in that year gets a refusal below.
  test('nothing, before the owner would have begun', () => {
    expect(determine({ decedentBirthDate: '1955-02-01' })).toMatchObject({
      status: 'applicable',
      amountTreatedAsCurrentDistributionRmd: 0,
    });
  });
});

// Rows with two changes fix which reason wins: an unknown method and a beneficiary's destination
// both come before the Roth account. A prior year without an entry is refused, not read as 0.
test.each<[Partial<Section402c2j4Input>, answer: string]>([
  [{ distributionYear: 2026.5 }, 'invalidInput'],
  [{ factsAsOfDate: '2026-06-31' }, 'invalidInput'],
  [{ provenance: ' ' }, 'invalidInput'],
  [{ actualPreElectionDistributionsCurrentYear: 0.5 }, 'invalidInput'],
  [{ preElectionDistributionMethod: 'unknown', accountType: 'roth' }, 'unknownDistributionMethod'],
  [{ preElectionDistributionMethod: 'lifeExpectancyRule' }, 'notTenYearRule'],
  [
    { transaction: 'beneficiaryDestinationRollover', accountType: 'roth' },
    'beneficiaryDestination',
  ],
  [{ accountType: 'roth' }, 'notApplicableToOwnedRoth'],
  [
    { transaction: 'actualOwnPlanRollover', currentDistributionOrRemainingInterest: 0 },
    'invalidInput',
  ],
  [{ currentYearRmdReferenceBalance: 'unknown' }, 'missingCurrentYearReferenceBalance'],
  [{ spouseBirthDate: '1959-03-01' }, 'invalidBirthDateOrApplicableAge'],
  [{ decedentBirthDate: '1959-03-01' }, 'invalidBirthDateOrApplicableAge'],
  [{ spouseBirthDate: '1955-03-01' }, 'beforeSpouseApplicableAge'],
  [{ actualPriorYearDistributions: new Map([[2024, 0]]) }, 'missingPriorYearActualDistribution'],
])('%j: %s', (changes, answer) => {
  const determination = determine(changes);
  expect('reason' in determination ? determination.reason : determination.status).toBe(answer);
});

// The first was 70½ on 1949-12-30 plus 70 years, still in 2019. One day later that age falls in
// 2020, and 72 applies instead, reached in 2021. Births in 1955 count to 73 and in 1960 to 75. For
// 1959 no year is given, and February 30 is no date.
test.each([
  ['1949-06-30', 2019],
  ['1949-07-01', 2021],
  ['1955-02-01', 2028],
  ['1959-12-31', null],
  ['1960-01-01', 2035],
  ['1960-02-30', null],
])('born %s, the applicable age is reached in %s', (birthDate, year) => {
  expect(applicableAgeAttainmentYear(birthDate)).toBe(year);
});
