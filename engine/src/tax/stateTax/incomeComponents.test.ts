/*
 * Checks the translation of the two simpler forms, for retirement income and for a health savings
 * account, into the detailed facts. The cases look above all at what happens to facts that are
 * missing or that contradict each other: they must come out as unknown, or be settled by a fixed
 * precedence.
 */
import { describe, expect, test } from 'vitest';
import { knownAmount, unknownAmount } from '../knownMoney.ts';
import {
  type LegacyHsaYearFacts,
  legacyHsaToAccountFacts,
  mapStateIncomeComponent,
  type StateIncomeComponent,
} from './incomeComponents.ts';

const item: StateIncomeComponent = { ownerId: 'ann', kind: 'ira', federalIncludedAmount: 9_000 };

describe('an income component as a distribution', () => {
  test('leaves unknown what it does not tell', () => {
    // The strict comparison also fails on members that are present but undefined, so it proves
    // that untold facts are left out. The age of 0 means nothing while `recipientAgeKnown` is
    // false.
    expect(mapStateIncomeComponent(item)).toStrictEqual({
      ownerPersonId: 'ann',
      sourceKind: 'ira',
      federallyIncludedAmount: 9_000,
      recipientAgeYears: 0,
      recipientAgeKnown: false,
      cause: 'unknown',
      earlyDistributionDisqualifier: 'unknown',
      qualifiedPlanType: 'ira',
      survivorSpouse: false,
      reciprocitySatisfied: 'unknown',
    });
  });

  // An early sign wins over a normal one whichever side it comes from: code 1 beats the reason
  // "normal", and the reason "early" beats code 7. "survivor" and "death" share a cause, but only
  // the former marks a spouse.
  test.each<[Partial<StateIncomeComponent>, object]>([
    [{ kind: 'railroadLumpSum' }, { sourceKind: 'railroadTier2' }],
    [{ kind: 'qualifiedPlan401' }, { sourceKind: 'employerPlan', qualifiedPlanType: '401k' }],
    [{ kind: 'other' }, { sourceKind: 'unknownPublic' }],
    [{ kind: 'publicNoncontributory' }, { publicPlanContributory: false }],
    [{ distributionReason: 'survivor' }, { cause: 'death', survivorSpouse: true }],
    [{ distributionReason: 'death' }, { cause: 'death', survivorSpouse: false }],
    [
      { distributionReason: 'normal', jurisdictionalFacts: { earlyDistributionCode: '1' } },
      { cause: 'earlyDistributionCode1', earlyDistributionDisqualifier: 'true' },
    ],
    [
      { distributionReason: 'early', jurisdictionalFacts: { earlyDistributionCode: '7' } },
      { cause: 'earlyDistributionCode1', earlyDistributionDisqualifier: 'true' },
    ],
    [
      { recipientAgeAtDistribution: 66.5 },
      { recipientAgeYears: 66.5, recipientAgeKnown: true, ageAtDistributionYears: 66.5 },
    ],
  ])('%o', (facts, expected) => {
    expect(mapStateIncomeComponent({ ...item, ...facts })).toMatchObject(expected);
  });
});

/**
 * The federal amount of nonqualified distributions is stated as 0, so completeness in the cases
 * below depends on the employer's contribution alone.
 */
const hsa: LegacyHsaYearFacts = {
  federalHsaDeduction: 3_000,
  employerContributionExcludedFederally: 0,
  interest: 10,
  dividends: 0,
  realizedGains: 0,
  unrealizedAppreciation: 0,
  qualifiedCashWithdrawals: 0,
  stateBasisBeforeYear: 0,
  nonqualifiedDistributionFederalAmount: 0,
};

// A contribution of 0 leaves nothing that could be in wages. With 500 and no word on wages, that
// share is unknown and the year incomplete.
test.each([
  ['nothing from the employer is none in wages', {}, knownAmount(0), true],
  [
    'an employer contribution may be in wages',
    { employerContributionExcludedFederally: 500 },
    unknownAmount(),
    false,
  ],
])('an account told in plain numbers: %s', (_, facts, alreadyInStateWages, complete) => {
  expect(legacyHsaToAccountFacts({ ...hsa, ...facts })).toMatchObject({
    employerContributionAlreadyInStateWages: alreadyInStateWages,
    nonqualifiedCashWithdrawals: unknownAmount(),
    annualActivityComplete: complete,
  });
});
