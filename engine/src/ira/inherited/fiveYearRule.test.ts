import { describe, expect, test } from 'vitest';
import {
  type FiveYearFacts,
  fiveYearEmptyingRequirement,
  inheritedFiveYearFacts,
  postDeadlineRemainingBenefitObligation,
} from './fiveYearRule.ts';
import { inheritedIra } from './testing/inheritedIra.ts';

const facts: FiveYearFacts = {
  ownerDeathDate: '2021-06-30',
  ownerDeathYear: 2021,
  beneficiaryClassification: 'nonDesignatedConfirmed',
  deathBeforeRequiredBeginningDate: true,
  classificationProvenance: 'Attorney letter',
};

test('the rule follows from what the plan states, never from the beneficiary', () => {
  const estate = { beneficiaryClass: 'estate' } as const;
  expect(inheritedFiveYearFacts(inheritedIra(estate))).toBeUndefined();
  const verified = {
    classification: 'non-designated-beneficiary',
    schedule: 'five-year',
    provenance: { source: 'Attorney letter', asOf: '2026-01-05' },
  } as const;
  expect(
    inheritedFiveYearFacts(
      inheritedIra(estate, { ownerDeathYear: 2021, verifiedNonDesignatedRegime: verified }),
    ),
  ).toEqual({ ...facts, ownerDeathDate: '' });
});

describe('what must be taken from 10,000', () => {
  test.each([
    [2021, 0],
    [2025, 0],
    [2026, 10_000],
  ])('in %d it is %d', (taxYear, requiredMinimumForTaxYear) => {
    expect(fiveYearEmptyingRequirement({ facts, taxYear, remainingInterest: 10_000 })).toEqual({
      status: 'supported',
      deadlineYear: 2026,
      requiredMinimumForTaxYear,
    });
  });

  test.each<[Partial<FiveYearFacts>, taxYear: number, interest: number, reason: string]>([
    [
      { beneficiaryClassification: 'unknownTrustOrEntity' },
      2026,
      1,
      'unknownTrustOrEntityClassification',
    ],
    [{ deathBeforeRequiredBeginningDate: 'unknown' }, 2026, 1, 'unknownDeathBeforeRbd'],
    [{ deathBeforeRequiredBeginningDate: false }, 2026, 1, 'postRbdUsesSeparateRules'],
    [{ ownerDeathDate: '2021-02-30' }, 2026, -1, 'invalidRemainingInterest'],
    [{}, 2026, Number.NaN, 'invalidRemainingInterest'],
    [
      { classificationProvenance: ' ', ownerDeathDate: '' },
      2026,
      1,
      'blankClassificationProvenance',
    ],
    [{ ownerDeathDate: '2021-02-30' }, 2026, 1, 'invalidOwnerDeathDate'],
    [{ ownerDeathDate: '2020-12-31' }, 2026, 1, 'ownerDeathDateYearMismatch'],
    [{}, 2020, 1, 'taxYearBeforeOwnerDeathYear'],
    [{}, 2027, 1, 'postDeadlineRemainingBenefitPathway'],
  ])('%j in %d with %d: %s', (changes, taxYear, remainingInterest, reason) => {
    const separate = ['postRbdUsesSeparateRules', 'postDeadlineRemainingBenefitPathway'];
    expect(
      fiveYearEmptyingRequirement({ facts: { ...facts, ...changes }, taxYear, remainingInterest }),
    ).toEqual({ status: separate.includes(reason) ? 'notThisPathway' : 'refusal', reason });
  });
});

test.each([
  [2026, 900, 100, 'notApplicable', 0, 0],
  [2027, 900, 100, 'obligation', 900, 800],
  [2027, 900, 1_000, 'obligation', 900, 0],
  [2027, 'unknown', 100, 'unknownHistory', null, null],
  [2027, 900, -1, 'invalidHistory', null, null],
  [2027, Number.POSITIVE_INFINITY, 0, 'invalidHistory', null, null],
] as const)(
  'past the deadline, %d: %s less %s is an %s',
  (taxYear, remaining, distributed, status, requiredAmount, shortfall) => {
    expect(
      postDeadlineRemainingBenefitObligation({
        deadlineYear: 2026,
        taxYear,
        remainingBenefitBeforeCurrentYearDistributions: remaining,
        qualifyingDistributionsThisYear: distributed,
      }),
    ).toMatchObject({
      status,
      requiredAmount,
      shortfall,
      entireRemainingBenefitRequired: taxYear > 2026,
    });
  },
);
