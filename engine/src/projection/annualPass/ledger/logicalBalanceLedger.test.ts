/*
 * Checks that several balance rows with one id behave as a single account. The tests write through
 * the group and then look at the rows, which works because the group changes the very objects it
 * was given. They cover how a total is divided, how exactly it is read back, and which debits and
 * rows are refused.
 */
import { expect, test } from 'vitest';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import type { BalanceRow } from '../passState.ts';
import { createAnnualLogicalBalanceLedger } from './logicalBalanceLedger.ts';

const row = (
  balance: number,
  changes: Partial<BalanceAccount> = {},
  costBasis = 0,
): BalanceRow => ({
  account: {
    id: 'ira',
    name: 'IRA',
    type: 'traditional',
    kind: 'ira',
    ownerPersonId: 'ann',
    ...changes,
  } as BalanceAccount,
  balance,
  costBasis,
});

/**
 * Returns only the first account, so the rows passed in should all share one id.
 */
const groupOf = (rows: readonly BalanceRow[]) => {
  const group = createAnnualLogicalBalanceLedger(rows).groups[0];
  if (group === undefined) throw new Error('no account');
  return group;
};

// A closing 50 leaves 50 × 30/100 = 15 in the first row, and the last row that held something
// takes the other 35. Where all rows are empty, the last one takes everything.
test.each([
  [[30, 0, 70], 50, [15, 0, 35]],
  [[30, 70, 0], 50, [15, 35, 0]],
  [[0, 0], 50, [0, 50]],
  [[100], 123.456789, [123.456789]],
])('an account of rows %j that closes at %d leaves %j', (balances, closing, expected) => {
  const rows = balances.map((balance) => row(balance, {}, 5));
  groupOf(rows).balance = closing;
  expect(rows.map(({ balance }) => balance)).toEqual(expected);
  // Balance and cost basis are divided separately, so writing one must leave the other alone.
  expect(rows.map(({ costBasis }) => costBasis)).toEqual(balances.map(() => 5));
});

test('what was written is read again to the last digit, until a row changes', () => {
  let missedBySum = 0;
  for (let cents = 1; cents < 2_000; cents += 1) {
    const rows = [row(7.77), row(100.1)];
    const group = groupOf(rows);
    const closing = (cents * 7.01) / 100;
    group.balance = closing;
    expect(group.balance).toBe(closing);
    const sum = rows.reduce((total, { balance }) => total + balance, 0);
    if (sum !== closing) missedBySum += 1;
    // A row changed from outside makes the remembered total invalid, and the group must return the
    // sum 1 + 1.
    for (const part of rows) part.balance = 1;
    expect(group.balance).toBe(2);
  }
  // Proves that the loop met sums that differ from the written total. Without such a case, the
  // exact reading above would prove nothing.
  expect(missedBySum).toBeGreaterThan(0);
});

test('accounts stand in the order of their first rows, with the record of their last', () => {
  const rows = [row(1), row(2, { id: 'cash', type: 'cash' }), row(3, { name: 'New' })];
  const { groups, byId } = createAnnualLogicalBalanceLedger(rows);
  expect(groups.map(({ id, balance, rowCount }) => [id, balance, rowCount])).toEqual([
    ['ira', 4, 2],
    ['cash', 2, 1],
  ]);
  // Rows may differ in name, and the last one wins.
  expect(byId.get('ira')?.account.name).toBe('New');
});

test('an account gives all it has, and not a cent more', () => {
  const rows = [row(30), row(70)];
  const group = groupOf(rows);
  expect(() => group.debit(100.01)).toThrow(
    'debit exceeds aggregate capacity for account id "ira"',
  );
  group.debit(100);
  // Both rows are empty by now, so there are no proportions to follow and the 5 goes to the last
  // row.
  group.credit(5);
  expect(rows.map(({ balance }) => balance)).toEqual([0, 5]);
});

test('rows that differ in whose account it is are refused', () => {
  expect(() => groupOf([row(1), row(2, { ownerPersonId: 'ben' })])).toThrow(
    'incompatible physical rows for account id "ira"',
  );
});
