/*
 * Pins down the exact arithmetic of the tax, the ids derived for runs and groups, and the rule
 * that a year's groups are released together or not at all. The first tests go from dollars to
 * exact fractions of a cent and on to whole cents. The later ones build small requests and check
 * ids, order and refusals.
 */
import { expect, test } from 'vitest';
import { sampleConversion } from '../testing/sampleRequests.ts';
import {
  exactAnnualLiabilityFromPlanDollars,
  liabilityIncrease,
  nearestCent,
} from './annualLiability.ts';
import { mintAnnualLiabilityRunIdentity, omissionTaxInput } from './liabilityRun.ts';
import { assessConversionLinkedWithdrawalGroups } from './linkedGroups.ts';

// Dollars become reduced fractions of a cent, to a ten-thousandth of a cent. In the third row,
// 1,172,876.68 cents are 29,321,917/25, without the floating-point noise.
test.each([
  [0, 0, 0, 1],
  [0.1, 0.2, 30, 1],
  [11_728.766800000001, 0, 29_321_917, 25],
  [1e-7, 0, 0, 1],
  [0.0000005, 0, 1, 10_000],
])('%d of tax and %d of penalties are %d/%d cents', (tax, penalties, numerator, denominator) => {
  expect(exactAnnualLiabilityFromPlanDollars(tax, penalties)).toMatchObject({
    numeratorMinorUnits: numerator,
    denominator,
  });
});

test('what a year costs more is taken to the cent once, halves up', () => {
  const without = exactAnnualLiabilityFromPlanDollars(2_757.2650000000003, 0);
  const withIt = exactAnnualLiabilityFromPlanDollars(4_364.26, 0);
  // The increase is 436,426 − 275,726.5 = 160,699.5 cents, which rounds up. Rounding each
  // liability first would give 160,699.
  expect(nearestCent(liabilityIncrease(without, withIt))).toBe(160_700);
  // A decrease counts as zero, not as a negative amount.
  expect(nearestCent(liabilityIncrease(withIt, without))).toBe(0);
});

// The digests were computed independently of this code, with another implementation of SHA-256.
test('a run and a group have the same names on every machine', () => {
  const status = {
    inputId: 'federalFilingStatus',
    value: { representation: 'declaredTerm', term: 'single' },
  } as const;
  // Both the inputs and the omitted ids are given out of order, so the digests also depend on
  // their being sorted.
  const identity = mintAnnualLiabilityRunIdentity({
    planId: 'plan',
    taxUnitId: 'unit',
    taxYear: 2026,
    liabilityRun: { liabilityRunKind: 'baselineT0', candidateFundingVectorEvidenceId: null },
    orderedTaxInputs: [omissionTaxInput(['b', 'a']), status],
  });
  expect(identity).toMatchObject({
    taxInputSnapshotId:
      'annual-tax-input-snapshot:fa3b9e9f83e0b19a018a9378c80dacb6f69d9b764ab674a2238bfcbd53bbbc4d',
    annualTaxLiabilityEvidenceId:
      'annual-tax-liability-run:c93758d967cf4b8441ec47e60f01cb2aea3bc2bb622329652000dd22104504b3',
  });
  const [group] = assessConversionLinkedWithdrawalGroups([linked('conversion')]);
  expect(group?.groupId).toBe(
    'retirement-action-conversion-linked-withdrawal-group:20aa465ddd892b77854f9776a42778fe3687a0d727035acdc30fdf8fbe4aa4f2',
  );
});

const linked = (actionId: string) =>
  sampleConversion({
    actionId,
    taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'tax' },
  });

test('one withdrawal cannot pay for two conversions, and no other moves beside them', () => {
  const other = sampleConversion({
    actionId: 'other',
    taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'own' },
  });
  // The cast gets round the type for cents. For the release it matters only that the funding is
  // defined.
  const funding = { requiredFundingAmount: 100, fundedAmount: 100 } as never;
  const authorizedGroups = [
    { conversionActionId: 'other', withdrawalActionId: 'own', funding },
    { conversionActionId: 'a', withdrawalActionId: 'tax', funding },
    { conversionActionId: 'b', withdrawalActionId: 'tax', funding },
  ];
  const assess = (requests: readonly ReturnType<typeof linked>[]) =>
    assessConversionLinkedWithdrawalGroups(requests, { authorizedGroups }).map(
      ({ conversionActionId, refusalKind }) => [conversionActionId, refusalKind],
    );
  // All three pairs are authorized, so the shared withdrawal alone holds back `other` as well.
  expect(assess([linked('b'), other, linked('a')])).toEqual([
    ['a', 'sharedFundingWithdrawal'],
    ['b', 'sharedFundingWithdrawal'],
    ['other', 'pendingGroupExecution'],
  ]);
  expect(assess([other, linked('a')])).toEqual([
    ['a', null],
    ['other', null],
  ]);
});
