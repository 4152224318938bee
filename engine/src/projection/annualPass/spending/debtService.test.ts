/*
 * Checks one year of interest and payments on a single debt, as `annualDebtServiceRows` computes
 * it. `rowsOf` also passes a cash account, so the expected single row shows that other account
 * types are passed over.
 */
import { expect, test } from 'vitest';
import type { Account } from '../../../model/accounts.ts';
import type { Debt } from '../../../model/propertyAndDebt.ts';
import { annualDebtServiceRows } from './debtService.ts';

const rowsOf = (balance: number, debt: Partial<Debt>) =>
  annualDebtServiceRows({
    accounts: [
      { type: 'cash', id: 'cash' } as Account,
      {
        type: 'debt',
        id: 'loan',
        ownerPersonId: 'ann',
        interestPct: 5,
        monthlyPayment: 200,
        ...debt,
      } as Account,
    ],
    balances: new Map([['loan', balance]]),
    year: 2030,
  });

// Interest comes first: 10,000 at 5 % becomes 10,500. Twelve payments of 200 take 2,400 of it and
// leave 8,100. Twelve payments of 1,000 would be 12,000, so they are capped at the 10,500 owed.
test.each<[string, Partial<Debt>, number, number]>([
  ['is paid month by month', {}, 2_400, 8_100],
  ['ends with its last payments', { monthlyPayment: 1_000 }, 10_500, 0],
  ['grows where nothing is paid', { monthlyPayment: 0, payoffYear: null }, 0, 10_500],
  ['is paid at once in its payoff year', { payoffYear: 2030 }, 10_500, 0],
  ['is paid at once where that year is past', { payoffYear: 2020 }, 10_500, 0],
  ['waits for its payoff year', { payoffYear: 2031 }, 2_400, 8_100],
])('a debt of 10,000 %s', (_, debt, amount, nextBalance) => {
  expect(rowsOf(10_000, debt)).toEqual([
    { accountId: 'loan', ownerPersonId: 'ann', amount, nextBalance },
  ]);
});

test('a debt that is paid off costs nothing', () => {
  expect(rowsOf(0, {})).toEqual([]);
});
