/*
 * Checks when a pension's lump sum becomes a rollover, and what the rollover contains. Each case
 * gives the sample plan's pension an offer for 2027 and an election, then varies the year, the
 * destination, the amount or the age at death. The first test compares the whole result, the table
 * only `runtime`.
 */
import { expect, test } from 'vitest';
import type { Account } from '../model/accounts.ts';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { pensionLumpSumRollovers } from './pensionRollovers.ts';

const { accounts, household } = samplePlan();
/**
 * `destinationIndex` counts within this list, not within the plan's accounts. One account that is
 * kept comes before `ira`, hence the 1 expected below.
 */
const balances = accounts
  .filter((account): account is BalanceAccount => ['cash', 'traditional'].includes(account.type))
  .map((account) => ({ account }));

function rolloversIn(year: number, rolloverAccountId = 'ira', amount = 300_000, lifeAge = 95) {
  return pensionLumpSumRollovers({
    accounts: accounts.map(
      (account): Account =>
        account.type === 'pension'
          ? {
              ...account,
              lumpSumOffer: { amount, electionYear: 2027 },
              lumpSumElection: { rolloverAccountId },
            }
          : account,
    ),
    year,
    people: household.people,
    // Everyone dies at the same age. At 50, the owner does not live to the election year.
    lifeAgeOf: () => lifeAge,
    balances,
  });
}

test('an elected lump sum rolls into its account in its year', () => {
  expect(rolloversIn(2027)).toEqual([
    {
      pensionAccountId: 'pension',
      destinationIndex: 1,
      destinationAccountId: 'ira',
      amount: 300_000,
      ownerPersonId: 'ann',
      runtime: {
        producerOccurrenceKey: '["rolloverInflow","pension","ira"]',
        creditsAggregatedIra: true,
      },
      record: {
        pensionAccountId: 'pension',
        destinationAccountId: 'ira',
        ownerPersonId: 'ann',
        amount: 300_000,
      },
    },
  ]);
});

// An empty list means no rollover at all. An amount of 0 still yields a rollover, but its
// `runtime` is null.
test.each([
  ['in another year', rolloversIn(2026), []],
  ['into an account that is not there', rolloversIn(2027, 'gone'), []],
  ['of nothing', rolloversIn(2027, 'ira', 0), [null]],
  ['after the death of its owner', rolloversIn(2027, 'ira', 300_000, 50), []],
])('a lump sum %s moves no retirement money', (_, rollovers, runtimes) => {
  expect(rollovers.map(({ runtime }) => runtime)).toEqual(runtimes);
});
