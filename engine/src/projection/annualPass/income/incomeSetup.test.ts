/*
 * Checks how a year's income begins, by running `annualIncomeSetup` on hand-built yields and wages
 * without a cash-flow buffer. `setup` opens each account with 1,000 while its current balance is
 * 0, so a yield of 1 percent has to come out as 10. The default wages belong to someone aged 99,
 * past the end age of 65, which keeps wages out of the yield tests. The wage test does the reverse
 * and passes no accounts.
 */
import { expect, test } from 'vitest';
import { DEFAULT_ASSET_CLASS_PARAMS } from '../../../markets/assetClassDefaults.ts';
import type { AllocationTrack, BalanceRow } from '../passState.ts';
import type { PersonYear } from '../yearFacts.ts';
import { annualIncomeSetup } from './incomeSetup.ts';
import type { WageYear } from './wages.ts';

const taxable = (members: object, type = 'taxable') =>
  ({
    account: { type, id: 'brokerage', ...members },
    balance: 0,
    costBasis: 0,
  }) as unknown as BalanceRow;
/**
 * Two years of 10 percent raises and an inflation factor of 2 turn 100 into 100 × 1.1² × 2 = 242.
 */
const wagesOf = (age: number, members: object = {}, alive = true): WageYear => ({
  incomes: [
    {
      type: 'wages',
      id: 'w',
      personId: 'ann',
      annualGross: 100,
      endAge: 65,
      realGrowthPct: 10,
      ...members,
    },
  ] as WageYear['incomes'],
  personById: new Map([['ann', { retirementAge: 60 }]]),
  stateOf: () => ({ alive, ageAttained: age }) as PersonYear,
  year: 2028,
  startYear: 2026,
  inflFactor: 2,
});
const setup = (rows: BalanceRow[], wages = wagesOf(99), tracks: (AllocationTrack | null)[] = []) =>
  annualIncomeSetup(
    {
      balances: rows,
      allocationTrack: tracks,
      startOfYearBalances: rows.map(() => 1_000),
      classParams: DEFAULT_ASSET_CLASS_PARAMS,
    },
    wages,
    null,
  );

test('a taxable account pays interest and dividends, on what it opened with', () => {
  // The 2 percent dividend is 20, of which 0.75 or 15 is qualified and 5 is ordinary. Ordinary
  // income is 10 + 5 = 15, but the reinvested 60 also includes the 30 of tax-exempt interest.
  const { incomes, ordinaryIncome, taxableYieldReinvested, distributedYieldByBalanceIndex } = setup(
    [
      taxable({
        interestYieldPct: 1,
        dividendYieldPct: 2,
        qualifiedRatio: 0.75,
        taxExemptInterestYieldPct: 3,
      }),
    ],
  );
  expect(incomes).toMatchObject({
    taxableInterest: 10,
    ordinaryDividends: 5,
    qualifiedDividends: 15,
    taxableYield: 30,
    taxExemptInterest: 30,
  });
  expect([ordinaryIncome, taxableYieldReinvested]).toEqual([15, 60]);
  expect(distributedYieldByBalanceIndex.get(0)).toMatchObject({
    gross: 60,
    distributedYieldPct: 6,
    reinvest: true,
  });
});

test('an account without yields of its own pays those of its spread, or nothing', () => {
  const weights = [0, 0, 1, 0];
  const spread = { weights } as unknown as AllocationTrack;
  // The first account has a spread wholly in its third class, the second has none and adds
  // nothing, and the third is left out because it is not of type `taxable`.
  const { incomes } = setup(
    [taxable({}), taxable({}), taxable({ interestYieldPct: 5 }, 'roth')],
    wagesOf(99),
    [spread],
  );
  expect(incomes.taxableInterest).toBeCloseTo(
    DEFAULT_ASSET_CLASS_PARAMS.bonds.interestYieldPct * 10,
    9,
  );
});

test('only what is reinvested comes back to an account, whatever its rows', () => {
  // All three rows share the id `brokerage`. The first and last give 10 + 40 = 50, and the 20 of
  // the middle row is paid out.
  const { reinvestedYieldByAccountId, taxableYieldReinvested } = setup([
    taxable({ interestYieldPct: 1 }),
    taxable({ interestYieldPct: 2, reinvestDividends: false }),
    taxable({ interestYieldPct: 4 }),
  ]);
  expect(reinvestedYieldByAccountId).toEqual(new Map([['brokerage', 50]]));
  expect(taxableYieldReinvested).toBe(50);
});

// Without an `endAge` the retirement age of 60 decides. In both cases the wages already stop in
// the year in which the age is reached.
test.each([
  [64, {}, true, 242],
  [65, {}, true, 0],
  [64, {}, false, 0],
  [59, { endAge: null }, true, 242],
  [60, { endAge: null }, true, 0],
])('at %d, wages with %j are paid to who lives (%s): %d', (age, members, alive, amount) => {
  const { incomes, wagesByPerson, ordinaryIncome } = setup([], wagesOf(age, members, alive));
  // Rounded because 1.1² is not exact in binary.
  expect(Math.round(incomes.wages)).toBe(amount);
  expect(ordinaryIncome).toBe(incomes.wages);
  expect(wagesByPerson.size).toBe(amount > 0 ? 1 : 0);
});
