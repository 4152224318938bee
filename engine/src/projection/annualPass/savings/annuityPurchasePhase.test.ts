/*
 * Checks the purchase phase from outside: each test builds one funding account and some annuities,
 * runs the phase for 2026 and looks at the account, the run's state and the income it changed. The
 * fixtures hold only the members that these purchases read, which is why they are cast. Several
 * totals start at small odd values, so that an amount that replaced a total instead of adding to
 * it would show.
 */
import { expect, test } from 'vitest';
import type { Annuity } from '../../../model/guaranteedIncome.ts';
import type { Person } from '../../../model/household.ts';
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';
import type { YearOfRun } from '../yearFacts.ts';
import { annualAnnuityPurchaseApplicationPhase } from './annuityPurchasePhase.ts';

const annuity = (id: string, premium: number, purchase = {}, startAge = 70) => ({
  id,
  type: 'annuity',
  ownerPersonId: 'ann',
  startAge,
  purchase: {
    year: 2026,
    premium,
    fundingAccountId: 'source',
    taxQualification: 'nonQualified',
    ...purchase,
  },
});

/**
 * Runs the phase on one account, whose id is the one that the annuities name as their source.
 * Members of `source` other than the balance and basis become members of the account. The phase
 * changes the row, state and income in place, so they are returned for the tests to inspect.
 */
function buy(
  source: { type: string; balance: number; costBasis?: number; [name: string]: unknown },
  annuities: unknown[],
  dob = '1960-05-01',
) {
  const { balance, costBasis = 0, ...account } = source;
  const row = {
    account: { id: 'source', ownerPersonId: 'ann', ...account },
    balance,
    costBasis,
  } as unknown as BalanceRow;
  // Only "first" has an earlier investment, so "second" also tests that a missing one counts as 0.
  // Both have a contract value; without it no premium credit would be made.
  const state = {
    warnings: new Set<string>(),
    annuityInvestmentInContract: new Map([['first', 5]]),
    annuityContractValue: new Map([
      ['first', 0],
      ['second', 10],
    ]),
    retirementRuntimeOccurrences: [],
    retirementRuntimeApplications: [],
    scalars: { nextRetirementRuntimeMutationOrdinal: 1 },
  } as unknown as RunState;
  const income = { rebalanceRealizedGains: 1, exogenousStrategyDebits: [] };
  const ann = { id: 'ann', dob } as Person;
  const buying = {
    plan: { accounts: annuities as Annuity[], household: { people: [ann] } },
    annualIdKeyedBalances: [row],
    personById: new Map([[ann.id, ann]]),
    // Lives end at 90. Somebody born in 1935 would turn 91 in 2026, somebody born in 1960 turns
    // 66.
    lifeAgeOf: () => 90,
    year: 2026,
    pack: { annuities: { qlacPremiumCap: 210_000 } },
    limitGrowth: 1,
  } as unknown as YearOfRun;
  annualAnnuityPurchaseApplicationPhase(buying, state, income, null);
  return { row, state, income };
}

test('nobody buys an annuity on the life of someone who has died', () => {
  const { row } = buy({ type: 'cash', balance: 100_000 }, [annuity('first', 70_000)], '1935-05-01');
  expect(row.balance).toBe(100_000);
});

// The first premium takes 70,000 of 100,000, so the second gets 30,000 of its 50,000 and causes
// the one warning. The third is due in 2027 and must leave no trace.
test('two annuities out of one IRA: the second gets what the first left', () => {
  const ira = { type: 'traditional', kind: 'ira', balance: 100_000 };
  const inYear = [
    annuity('first', 70_000),
    annuity('second', 50_000),
    annuity('later', 1, { year: 2027 }),
  ];
  const { row, state, income } = buy(ira, inYear);
  expect(row.balance).toBe(0);
  expect([...state.warnings]).toEqual([
    'An annuity premium exceeded its funding account balance and was reduced to the available amount.',
  ]);
  expect(income).toEqual({
    rebalanceRealizedGains: 1,
    exogenousStrategyDebits: [70_000, 30_000].map((amountPlanDollars) => ({
      accountId: 'source',
      amountPlanDollars,
    })),
  });
  // The 5 that "first" began with is kept: 5 + 70,000.
  expect(state.annuityInvestmentInContract).toEqual(
    new Map([
      ['first', 70_005],
      ['second', 30_000],
    ]),
  );
  expect(state.annuityContractValue).toEqual(
    new Map([
      ['first', 70_000],
      ['second', 30_010],
    ]),
  );
  expect(state.retirementRuntimeOccurrences.map((row) => row.producerOccurrenceKey)).toEqual([
    '["annuityFundingTransfer","source","first"]',
    '["annuityFundingTransfer","source","second"]',
  ]);
  // Both debits come before both credits, although each annuity is paid for in turn. The second
  // debit starts from the 30,000 that the first one left.
  expect(state.retirementRuntimeApplications).toMatchObject([
    {
      applicationKind: 'debit',
      sourceBalanceBeforePlanDollars: 100_000,
      sourceBalanceAfterPlanDollars: 30_000,
    },
    {
      applicationKind: 'debit',
      sourceBalanceBeforePlanDollars: 30_000,
      sourceBalanceAfterPlanDollars: 0,
    },
    { applicationKind: 'annuityContractPremiumCredit', destinationAnnuityAccountId: 'first' },
    {
      applicationKind: 'annuityContractPremiumCredit',
      destinationContractValueAfterPlanDollars: 30_010,
    },
  ]);
});

// The columns after the account are the premium, the gains, the balance and the basis. Gains start
// at 1: selling 40 out of 100 with a basis of 50 realizes 20, hence 21, and leaves a basis of 30.
// Shares that vest in 2027 cannot pay in 2026, so nothing moves.
test.each([
  ['half of it gain', { type: 'taxable', balance: 100, costBasis: 50 }, 40, 21, 60, 30],
  [
    'shares that have vested',
    { type: 'equityComp', vestingMode: 'final', balance: 100, costBasis: 50 },
    40,
    21,
    60,
    30,
  ],
  [
    'shares that have not',
    {
      type: 'equityComp',
      vestingMode: 'cliff',
      vestDate: '2027-01-01',
      balance: 100,
      costBasis: 50,
    },
    40,
    1,
    100,
    50,
  ],
  ['cash', { type: 'cash', balance: 100, costBasis: 7 }, 40, 1, 60, 7],
] as const)('sells %s', (_, source, premium, gains, balance, costBasis) => {
  const { row, income, state } = buy(source, [annuity('first', premium)]);
  expect(income.rebalanceRealizedGains).toBe(gains);
  expect(row).toMatchObject({ balance, costBasis });
  // None of these accounts is a traditional one, so the retirement journal stays empty.
  expect(state.retirementRuntimeOccurrences).toEqual([]);
});

// The number before the pattern is what the IRA pays of a premium of 250,000: a QLAC is cut to
// 210,000, and the late annuity that is no QLAC is paid in full despite its warning.
test.each([
  [
    'a premium above the cap',
    { qlac: true },
    80,
    '1960-05-01',
    210_000,
    /^A QLAC premium above the \$210,000 cap/,
  ],
  [
    'a QLAC from 86 on',
    { qlac: true },
    86,
    '1960-05-01',
    210_000,
    /^A QLAC that starts paying later/,
  ],
  [
    'a QLAC from 86 on, born in December',
    { qlac: true },
    86,
    '1960-12-01',
    210_000,
    /^A QLAC premium/,
  ],
  [
    'a late annuity that is no QLAC',
    {},
    77,
    '1960-05-01',
    250_000,
    /^A qualified annuity that starts paying after/,
  ],
])('warns of %s', (_, purchase, startAge, dob, funded, warning) => {
  const qualified = { taxQualification: 'qualified', ...purchase };
  const ira = { type: 'traditional', kind: 'ira', balance: 900_000 };
  const { row, state } = buy(ira, [annuity('first', 250_000, qualified, startAge)], dob);
  expect(row.balance).toBe(900_000 - funded);
  // Only the first warning is compared. Warnings about the start age precede the one about the
  // cap, so the December case, which meets the cap first, shows that its start age was accepted.
  expect([...state.warnings][0]).toMatch(warning);
});
