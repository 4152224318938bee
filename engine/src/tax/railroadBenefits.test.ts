/*
 * Checks which payments become railroad benefits, when a bad amount makes the year undefined, and
 * which pension kinds count as public. `pensions` builds the characterized distributions, whose
 * included amount also serves as the gross; additional events bring their own gross.
 */
import { expect, test } from 'vitest';
import type { PensionSourceKind } from '../model/pensionStateEligibility.ts';
import { isPublicPensionSourceKind } from './pensionSourceKinds.ts';
import { deriveAnnualStateRailroadBenefits } from './railroadBenefits.ts';

const pensions = (...payments: [PensionSourceKind, number][]) => ({
  characterizedRetirementDistributions: payments.map(([source, federallyIncludedAmount]) => ({
    source,
    ownerPersonId: 'ann',
    federallyIncludedAmount,
  })),
});

// The private pension of -1 does no harm, because kinds outside the railroad are skipped before
// amounts are checked. Ben's event states no included amount, so the strict comparison requires
// that field to be absent.
test('railroad pensions are paid as included, and other pensions are none', () => {
  expect(
    deriveAnnualStateRailroadBenefits(
      pensions(['private', -1], ['railroadTier1', 9_000], ['railroadRetirementAct', 400]),
      [{ sourceKind: 'railroadTier2', ownerPersonId: 'ben', grossDistribution: 50 }],
    ),
  ).toStrictEqual([
    { ownerPersonId: 'ann', kind: 'tier1', grossAmount: 9_000, federallyIncludedAmount: 9_000 },
    { ownerPersonId: 'ann', kind: 'otherRra', grossAmount: 400, federallyIncludedAmount: 400 },
    { ownerPersonId: 'ben', kind: 'tier2', grossAmount: 50 },
  ]);
  expect(deriveAnnualStateRailroadBenefits(pensions(['public', 5]))).toStrictEqual([]);
});

// The valid 9,000 is lost with the -1, since a partial list would understate the year. A missing
// gross has the same effect.
test('an amount that is none leaves the whole year unknown', () => {
  expect(
    deriveAnnualStateRailroadBenefits(pensions(['railroadTier1', 9_000], ['railroadTier1', -1])),
  ).toBeUndefined();
  expect(
    deriveAnnualStateRailroadBenefits(pensions(), [
      { sourceKind: 'railroadTier2', ownerPersonId: 'ben' },
    ]),
  ).toBeUndefined();
});

test('a benefit of the railroad act without a tier does not count as a public pension', () => {
  const kinds: (PensionSourceKind | undefined)[] = [
    'public',
    'railroadTier2',
    'railroadRetirementAct',
    'unknownPrivate',
    undefined,
  ];
  expect(kinds.map(isPublicPensionSourceKind)).toStrictEqual([true, true, false, false, false]);
});
