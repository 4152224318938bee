/*
 * Checks what California and New Jersey add to income for health savings accounts, and how an
 * account's state basis moves through a year. Each case changes a few facts of the `hsaAccount`
 * fixture. The adjustment cases flatten their results to the income change followed by the warning
 * codes, so an unexpected warning fails a case as well.
 */
import { expect, test } from 'vitest';
import type { HsaAccountYearFact } from '../hsaAndNjIraYearFacts.ts';
import { knownAmount, unknownAmount } from '../knownMoney.ts';
import { hsaBasisPools } from './basisPools.ts';
import { californiaHsaCollectionAdjustment } from './states/california/steps.ts';
import { newJerseyHsaCollectionAdjustment } from './states/newJersey/healthSavings.ts';
import { hsaAccount } from './testing/hsaAccount.ts';

// The lot in the first case gains 5,000 - 4,500 = 500. The last three cases expect 0 beside the
// code, not a sum of those facts that are known.
test.each<[string, Partial<HsaAccountYearFact>, (number | string)[]]>([
  [
    'contributions, earnings and the gain on a lot',
    { californiaAssetDispositions: [{ proceeds: 5_000, californiaLotBasis: 4_500 }] },
    [4_800],
  ],
  [
    'less what the federal return taxes',
    { nonqualifiedDistributionFederalAmount: knownAmount(1_000) },
    [3_600],
  ],
  [
    'nothing where a fact is unknown',
    { interest: unknownAmount() },
    [0, 'state-hsa-money-unknown'],
  ],
  [
    'nothing for an invalid lot',
    { californiaAssetDispositions: [{ proceeds: Number.NaN, californiaLotBasis: 0 }] },
    [0, 'ca-hsa-lot-invalid'],
  ],
  [
    'nothing for an open year',
    { annualActivityComplete: false },
    [0, 'ca-hsa-annual-activity-incomplete'],
  ],
])('California adds %s', (_, facts, expected) => {
  const { taxableIncomeDelta, warnings } = californiaHsaCollectionAdjustment([hsaAccount(facts)]);
  expect([taxableIncomeDelta, ...warnings.map(({ code }) => code)]).toEqual(expected);
});

test.each<[string, Partial<HsaAccountYearFact>, (number | string)[]]>([
  ['an employer’s contribution that is in no wages, and earnings', {}, [1_200]],
  [
    'nothing for a distribution without its categories',
    { nonqualifiedDistributionFederalAmount: knownAmount(500) },
    [0, 'nj-hsa-distribution-category-unknown'],
  ],
  [
    'nothing for gains told twice',
    { njAssetDispositions: [{ proceeds: 1, njLotBasis: 0 }] },
    [0, 'nj-hsa-gain-representation-ambiguous'],
  ],
])('New Jersey adds %s', (_, facts, expected) => {
  // The 400 already in wages must not be added a second time. The gains of 300 are what makes the
  // lot in the last case ambiguous, since gains are then stated in two ways. `facts` comes last
  // and can replace either amount.
  const account = hsaAccount({
    employerContributionAlreadyInStateWages: knownAmount(400),
    realizedGains: knownAmount(300),
    ...facts,
  });
  const { taxableIncomeDelta, warnings } = newJerseyHsaCollectionAdjustment([account]);
  expect([taxableIncomeDelta, ...warnings.map(({ code }) => code)]).toEqual(expected);
});

test('no accounts are an exact zero, unknown ones are not', () => {
  // An empty list states that there are no accounts, so its 0 needs no warning. Undefined states
  // nothing and must raise one.
  for (const [adjust, code] of [
    [californiaHsaCollectionAdjustment, 'ca-hsa-activity-unavailable'],
    [newJerseyHsaCollectionAdjustment, 'nj-hsa-activity-unavailable'],
  ] as const) {
    expect(adjust([])).toEqual({ taxableIncomeDelta: 0, taxCredit: 0, warnings: [] });
    expect(adjust(undefined).warnings.map((warning) => warning.code)).toEqual([code]);
  }
});

test('an account carries on what the state has taxed and nobody has withdrawn', () => {
  const account = hsaAccount({
    stateBasisBeforeYear: knownAmount(10_000),
    realizedGains: knownAmount(500),
    qualifiedCashWithdrawals: knownAmount(2_000),
  });
  const identity = { state: 'CA', accountId: 'hsa', ownerPersonId: 'ann' };
  // The closing basis is 10,000 + 4,800 - 2,000 = 12,800: the qualified withdrawal uses up basis
  // in full here.
  expect(hsaBasisPools('CA', [account])).toEqual([
    {
      ...identity,
      status: 'complete',
      openingBasis: 10_000,
      basisAdded: 4_800,
      basisConsumed: 2_000,
      closingBasis: 12_800,
    },
  ]);
  // One unknown amount withdraws all four basis figures, not only the sum that it would enter.
  const open = { ...account, dividends: unknownAmount() };
  expect(hsaBasisPools('CA', [open])).toEqual([{ ...identity, status: 'incomplete' }]);
  // For Texas the result is undefined, not a list of empty or incomplete pools.
  expect(hsaBasisPools('TX', [account])).toBeUndefined();
});
