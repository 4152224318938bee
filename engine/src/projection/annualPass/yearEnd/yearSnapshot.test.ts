/*
 * Checks the year-end balance sheet on a small household whose accounts, homes, loans and
 * insurance have amounts that are easy to tell apart in the totals.
 */
import { expect, test } from 'vitest';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import { annualSnapshot } from './yearSnapshot.ts';

test('a balance sheet counts every row, and no reverse mortgage beyond its home', () => {
  const row = (id: string, balance: number) => ({ account: { id }, balance }) as BalanceRow;
  const state = {
    balances: [row('ira', 60), row('ira', 40)],
    scalars: { unassignedCash: 5 },
    propertyValues: new Map([
      ['home', 250],
      ['cabin', 80],
    ]),
    debtBalances: new Map([['loan', 30]]),
    hecmStates: new Map([
      ['home', { loanBalance: 300 }],
      ['cabin', { loanBalance: 10 }],
      ['sold', { loanBalance: 7 }],
    ]),
    insuranceCashValues: new Map([['life', 12]]),
  } as unknown as RunState;
  // The two 'ira' rows of 60 and 40 are passed merged as 100 for the record. The 9 is the ladder's
  // value.
  const snapshot = annualSnapshot(state, [row('ira', 100)], 9);
  // The loans total 300 + 10 + 7 = 317, but net worth loses only 250 + 10 + 0 = 260, as 'sold' has
  // no property value.
  expect(snapshot).toEqual({
    balanceRecord: { ira: 100, home: 250, cabin: 80, loan: 30, life: 12 },
    investableTotal: 105,
    hecmLoanTotal: 317,
    insuranceCashValueTotal: 12,
    netWorth: 105 + 330 - 30 + 12 + 9 - 260,
  });
  // `toEqual` ignores the order of keys, so it is checked separately.
  expect(Object.keys(snapshot.balanceRecord)).toEqual(['ira', 'home', 'cabin', 'loan', 'life']);
});
