/*
 * Checks the growth of single accounts and of one with a spread over asset classes. Each case
 * changes a few members of a calm year without shocks, and compares the closing balance, the
 * reinvested yield, the drifted weights or the return of the portfolio.
 */
import { expect, test } from 'vitest';
import { DEFAULT_ASSET_CLASS_PARAMS } from '../../../markets/assetClassDefaults.ts';
import type { DistributedYield } from '../income/distributedYield.ts';
import type { AllocationTrack, BalanceRow } from '../passState.ts';
import { annualPostSolveAccountGrowth, type GrowthYear } from './accountGrowth.ts';

/**
 * A null return makes the account use the plan's default, which is 5 in `calm`.
 */
const row = (type: string, balance = 1_000, annualReturnPct: number | null = 7) =>
  ({
    account: { type, id: type, annualReturnPct },
    balance,
    costBasis: 0,
  }) as unknown as BalanceRow;
const spread = (...weights: number[]) => ({ weights }) as unknown as AllocationTrack;

const calm: GrowthYear = {
  balances: [],
  allocationTrack: [],
  distributedYieldByBalanceIndex: new Map(),
  classParams: DEFAULT_ASSET_CLASS_PARAMS,
  defaultReturnPct: 5,
  returnShockAt: () => 0,
  classShockAt: () => 0,
  year: 2030,
};
/**
 * The gross of 20 is 2 percent of the 1,000 that `row` holds by default.
 */
const paidOut: DistributedYield = { gross: 20, distributedYieldPct: 2, reinvest: true };
/**
 * The key 0 is a place in `balances`, so the yield belongs to the first row.
 */
const paid = (what: Partial<DistributedYield>) => ({
  distributedYieldByBalanceIndex: new Map([[0, { ...paidOut, ...what }]]),
});

// The last two figures are the closing balance and the portfolio's return in percent. They part
// where 2 percent is paid out: the balance grows by 5 percent, but the return stays 7. In the
// crash the balance stops at zero, while the return keeps its full -113.
test.each<[string, BalanceRow, Partial<GrowthYear>, number, number]>([
  ['with a return of its own', row('roth'), {}, 1_070, 7],
  ['with the return of the plan', row('roth', 1_000, null), {}, 1_050, 5],
  ['in a bad year', row('roth'), { returnShockAt: () => -20 }, 870, -13],
  ['of cash in a bad year', row('cash'), { returnShockAt: () => -20 }, 1_070, 7],
  ['in a crash', row('roth'), { returnShockAt: () => -120 }, 0, -113],
  ['without money', row('roth', 0), {}, 0, 0],
  ['that paid 2 percent out', row('taxable'), paid({}), 1_050, 7],
  ['whose entry belongs to no taxable account', row('roth'), paid({}), 1_070, 7],
])('an account %s', (_, state, changes, closing, returnPct) => {
  const growth = annualPostSolveAccountGrowth({ ...calm, balances: [state], ...changes });
  expect(growth.rows[0]?.marketClosingBalance).toBeCloseTo(closing, 9);
  expect(growth.priorYearPortfolioReturnPct).toBeCloseTo(returnPct, 9);
});

test('what is paid out comes back only where it is reinvested', () => {
  const reinvestedOf = (what: Partial<DistributedYield>) =>
    annualPostSolveAccountGrowth({ ...calm, balances: [row('taxable')], ...paid(what) }).rows[0]
      ?.reinvestedYield;
  // The yield is reported apart from the closing balance, which leaves it out in both cases.
  expect(reinvestedOf({})).toBe(20);
  expect(reinvestedOf({ reinvest: false })).toBe(0);
});

test('a spread drifts with its classes, cash among them', () => {
  // The first class gets 10 points and the fourth 1. Cash has a shock here, unlike a plain cash
  // account, which ignores `returnShockAt`.
  const classShockAt = (_year: number, classIndex: number) => [10, 0, 0, 1][classIndex] ?? 0;
  const { rows, priorYearPortfolioReturnPct } = annualPostSolveAccountGrowth({
    ...calm,
    balances: [row('roth')],
    allocationTrack: [spread(0.5, 0, 0, 0.5)],
    // Must have no effect, because a row with a spread takes its shocks by class.
    returnShockAt: () => -50,
    classShockAt,
  });
  const { usStocks, cash } = DEFAULT_ASSET_CLASS_PARAMS;
  const stocks = 500 * (1 + (usStocks.returnPct + 10) / 100);
  const closing = stocks + 500 * (1 + (cash.returnPct + 1) / 100);
  expect(rows[0]?.marketClosingBalance).toBeCloseTo(closing, 9);
  // The weight is the class's share of the closing balance, so the class that grew more now weighs
  // more than its opening half.
  expect(rows[0]?.driftedWeights?.[0]).toBeCloseTo(stocks / closing, 12);
  // On an opening balance of 1,000, a closing one of 1,100 would give 110 - 100 = 10 percent.
  expect(priorYearPortfolioReturnPct).toBeCloseTo(closing / 10 - 100, 9);
});
