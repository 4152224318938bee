/*
 * Checks what a spouse's own Roth pool holds after taking over inherited Roth IRAs, once with
 * nothing known about the decedent's pool and once with a pool that two accounts share.
 */
import { expect, test } from 'vitest';
import type { RothAccount } from '../../model/balanceAccounts.ts';
import { startRothFiveYearPeriod } from '../basis/rothFiveYearPeriod.ts';
import { initializeInheritedRothPoolState } from './inheritedRothPoolState.ts';
import { joinOwnersRothPool } from './rothHandoff.ts';
import { inheritedIra } from './testing/inheritedIra.ts';

test('money of unknown age does not grow young with the next contribution', () => {
  const inherited = inheritedIra({}, { decedentId: 'ben' });
  const account = { type: 'roth', kind: 'ira', ownerPersonId: 'ann', inherited } as RothAccount;
  // The empty map makes the whole balance count as contributions, and no first year is stated
  // anywhere. The pool must therefore stay without a start year even after
  // `startRothFiveYearPeriod` is called with 2030.
  const { pool } = joinOwnersRothPool(undefined, new Map(), account, 10_000, 'ann');
  startRothFiveYearPeriod(pool, 2030);
  expect(pool).toEqual({ contributionBasis: 10_000, conversionLayers: [] });
});

test('two Roth IRAs from one decedent bring what was paid into them once', () => {
  const pools = initializeInheritedRothPoolState({
    inheritedRothTaxCharacterPools: [
      {
        beneficiaryPersonId: 'ann',
        decedentId: 'ben',
        firstRothContributionTaxYear: 2023,
        remainingRegularContributionBasis: 20_000,
        conversionLayers: [
          { conversionTaxYear: 2024, remainingAmount: 5_000, taxableAmount: 5_000 },
        ],
        priorDistributionsConsumedAmount: 0,
        provenance: { source: 'Custodian', asOf: '2026-01-05' },
      },
    ],
  });
  const account = {
    type: 'roth',
    kind: 'ira',
    ownerPersonId: 'ann',
    inherited: inheritedIra({}, { decedentId: 'ben' }),
  } as RothAccount;
  // Both calls need the same map, since the first empties the decedent's pool in it. It brings
  // 20,000 and the 2024 conversion; the second adds nothing despite its balance of 50,000. The
  // emptied pool still counts as known, so no contributions are assumed.
  const first = joinOwnersRothPool(undefined, pools, account, 10_000, 'ann');
  const second = joinOwnersRothPool(first.pool, pools, account, 50_000, 'ann');
  expect(second).toEqual({
    pool: {
      contributionBasis: 20_000,
      conversionLayers: [{ year: 2024, amount: 5_000, taxableAmount: 5_000 }],
      fiveYearPeriodStartYear: 2023,
    },
    assumedContributions: 0,
  });
});
