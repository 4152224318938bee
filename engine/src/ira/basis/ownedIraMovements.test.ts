import { expect, test } from 'vitest';
import { type CapturedIraYear, ownedIraMovementsOf } from './ownedIraMovements.ts';

test('an annuity that a late spouse’s IRA paid for counts with the IRAs of the survivor', () => {
  // Shared by the occurrence and its debit, which are matched by `producerOccurrenceKey`; a debit
  // without a match is skipped. The payment names the late spouse, while the pool below belongs to
  // the survivor.
  const payment = {
    producerOccurrenceKey: '["annuityContractDistribution","annuity"]',
    ownerPersonId: 'ben',
    sourceAccountId: 'annuity',
  };
  const year = {
    retirementRuntimeSource: {
      planId: 'plan',
      taxYear: 2030,
      runtimeOccurrences: [
        { ...payment, kind: 'annuityContractDistribution', grossAmountPlanDollars: 12_000 },
      ],
      nonmovingLegacyQcdOverlay: null,
      legacyQcdCharacterizations: [],
    },
    retirementRuntimeApplicationSource: {
      applications: [
        {
          ...payment,
          applicationKind: 'debit',
          simulatorPhase: 'annuityContractDistribution',
          mutationOrdinal: 1,
        },
      ],
    },
    ownedNonRothIraPostGrowthSource: {
      ownerPools: [
        {
          ownerPersonId: 'ann',
          accountBalances: [{ sourceAccountId: 'ira', balanceIndex: 0, balancePlanDollars: 0 }],
          annuityContractValues: [
            { annuityAccountId: 'annuity', fundingAccountId: 'ira', contractValuePlanDollars: 0 },
          ],
        },
      ],
    },
  } as unknown as CapturedIraYear;
  const grossesOf = (ownerPersonId: string) =>
    ownedIraMovementsOf(year, ownerPersonId, 'ann').line7.map(({ grossAmount }) => grossAmount);
  // 12,000 dollars are 1,200,000 cents. The late spouse owns no pool here, so no account matches
  // and the list is empty.
  expect([grossesOf('ann'), grossesOf('ben')]).toEqual([[1_200_000], []]);
});
