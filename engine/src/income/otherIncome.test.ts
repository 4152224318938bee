/*
 * Checks which incomes are paid in a year, and how much. `paidIn` passes one income at a price
 * factor of 1.2, whatever the year, so the amount alone shows whether it followed prices: 5,000
 * either stays or becomes 6,000.
 */
import { expect, test } from 'vitest';
import type { OneTimeIncome, RecurringIncome } from '../model/incomes.ts';
import { otherIncomeStreams } from './otherIncome.ts';

const rent: RecurringIncome = {
  type: 'recurring',
  id: 'rent',
  label: 'Rent',
  annualAmount: 5_000,
  startYear: null,
  endYear: 2030,
  inflationAdjusted: false,
  taxTreatment: 'ordinary',
};
const gift: OneTimeIncome = {
  type: 'oneTime',
  id: 'gift',
  label: 'Gift',
  year: 2030,
  inflationAdjusted: true,
  amount: 10_000,
  taxTreatment: 'none',
};

const paidIn = (year: number, income: RecurringIncome | OneTimeIncome, anyAlive = true) =>
  otherIncomeStreams({ incomes: [income], year, anyAlive, inflFactor: 1.2 });

// The first and the last year both count. An income that is not due gives no row, rather than a
// row of 0, hence the empty lists.
test.each([
  ['to its last year', 2030, rent, [5_000]],
  ['no longer', 2031, rent, []],
  ['from its first year', 2028, { ...rent, startYear: 2028 }, [5_000]],
  ['not yet', 2027, { ...rent, startYear: 2028 }, []],
  ['with prices', 2026, { ...rent, inflationAdjusted: true }, [6_000]],
  ['once, in the money of its year', 2030, gift, [12_000]],
  ['once, as entered', 2030, { ...gift, inflationAdjusted: false }, [10_000]],
  ['once only', 2031, gift, []],
])('income is paid %s', (_, year, income, amounts) => {
  expect(paidIn(year, income).map(({ amount }) => amount)).toEqual(amounts);
});

test('a row says how its income is taxed', () => {
  const record = { incomeStreamId: 'gift', amount: 12_000, taxTreatment: 'none' };
  expect(paidIn(2030, gift)).toEqual([
    { kind: 'oneTime', amount: 12_000, taxTreatment: 'none', record },
  ]);
});

test('nobody is paid after the last death', () => {
  // The gift is due in 2030, so only `anyAlive` can empty the list.
  expect(paidIn(2030, gift, false)).toEqual([]);
});
