/*
 * Gives rows of the sample plan the one id `same` and checks which of them are refused, and in
 * what words. A case changes members of named sample accounts or adds a row, and two message
 * builders turn account indexes into the expected issues. An empty list stands for a shared id
 * that is accepted.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

const row = { id: 'same', name: 'Another', ownerPersonId: null, annualReturnPct: null };
/**
 * Agrees with `savings` on what the account is, so the two pass as rows of one account. Changing
 * only the owner is enough to make them conflict.
 */
const cash = { ...row, type: 'cash', balance: 0, annualContribution: 0 };
const pension = {
  ...row,
  ownerPersonId: 'ben',
  type: 'pension',
  startAge: 65,
  monthlyAmount: 0,
  colaPct: 0,
  survivorPct: 0,
};
/**
 * Names the shared id as its funding account, which turns two otherwise compatible rows into
 * duplicates.
 */
const purchase = {
  year: 2030,
  premium: 0,
  fundingAccountId: 'same',
  taxQualification: 'nonQualified',
};

/**
 * Takes the words first and the index last, so that a list of account indexes can be mapped
 * straight to issues.
 */
const shared = (words: string) => (index: number) =>
  `accounts.${index}.id: account id "same" is shared by ${words}`;
const duplicate = (index: number) => `accounts.${index}.id: duplicate account id "same"`;

// The sample has ten accounts, so the row `added` has the index 10.
it.each<[what: string, accounts: JsonRecord, issues: string[]]>([
  ['rows of one account', { savings: { id: 'same' }, added: cash }, []],
  [
    'rows of one account that an annuity is bought from',
    { savings: { id: 'same' }, annuity: { purchase }, added: cash },
    [0, 10].map(duplicate),
  ],
  [
    'rows of one kind with different owners',
    { savings: { id: 'same' }, added: { ...cash, ownerPersonId: 'ann' } },
    [0, 10].map(duplicate),
  ],
  [
    'an account and a home',
    { savings: { id: 'same' }, home: { id: 'same' } },
    [0, 8].map(shared('a cash account and a property; give the property its own id')),
  ],
  [
    'two accounts and a debt',
    { savings: { id: 'same' }, brokerage: { id: 'same' }, mortgage: { id: 'same' } },
    [
      ...[0, 1, 9].map(
        shared('a cash account, a taxable account and a debt; give the debt its own id'),
      ),
      ...[0, 1].map(duplicate),
    ],
  ],
  [
    'an account and a pension',
    { savings: { id: 'same' }, pension: { id: 'same' } },
    [0, 6].map(duplicate),
  ],
  ['two pensions', { pension: { id: 'same' }, added: pension }, []],
  [
    'two pensions, one with an offer',
    {
      pension: { id: 'same' },
      added: { ...pension, lumpSumOffer: { amount: 1, electionYear: 2030 } },
    },
    [6, 10].map(duplicate),
  ],
])('one id for %s', (_what, accounts, issues) => {
  expect(issuesOf({ accounts })).toEqual(issues);
});
