import { expect, test } from 'vitest';
import type { AssetAllocationPolicy } from '../../../model/accountCommon.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { annualRebalanceToTarget } from './rebalancing.ts';

const weights = { usStocks: 60, intlStocks: 0, bonds: 40, cash: 0 };
const policy: AssetAllocationPolicy = { mode: 'static', rebalancing: 'annual', weights };
const drifted = [0.7, 0, 0.3, 0];

const rebalanced = (
  type: 'taxable' | 'traditional',
  changes: { year?: number; balance?: number; policy?: AssetAllocationPolicy } = {},
) => {
  const balance = changes.balance ?? 1_000;
  const account = { id: 'account', type } as BalanceAccount;
  return annualRebalanceToTarget(
    {
      balances: [{ account, balance, costBasis: 600 }],
      allocationTrack: [{ policy: changes.policy ?? policy, weights: drifted }],
    },
    changes.year ?? 2027,
    2026,
  )[0];
};

test('a taxable account sells what grew too large and buys the rest of its spread', () => {
  const row = rebalanced('taxable');
  expect(row).toMatchObject({ kind: 'sale', targetWeights: [0.6, 0, 0.4, 0] });
  if (row?.kind !== 'sale') return;
  expect(row.realizedCapitalGainOrLoss).toBeCloseTo(40, 9);
  expect(row.closingCostBasis).toBeCloseTo(640, 9);
});

test.each([
  ['a retirement account', rebalanced('traditional'), 'retarget'],
  ['an empty account', rebalanced('taxable', { balance: 0 }), 'retarget'],
  ['the first year', rebalanced('taxable', { year: 2026 }), 'none'],
  [
    'a spread left alone',
    rebalanced('taxable', { policy: { ...policy, rebalancing: 'none' } }),
    'none',
  ],
])('%s sells nothing', (_, row, kind) => {
  expect(row?.kind).toBe(kind);
});
