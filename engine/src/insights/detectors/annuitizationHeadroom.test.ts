/*
 * Screens small plans that differ in an account or a household fact, and checks the card or its
 * absence. The first test also runs the preview through a projection, to see that the premium
 * leaves the expected account and that the income follows the payout rate.
 */
import { expect, test } from 'vitest';
import { spiaPayoutRate } from '../../income/spiaPayout.ts';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { previewed, screened } from '../testing/screened.ts';
import { annuitizationHeadroom } from './annuitizationHeadroom.ts';

const cash = { id: 'cash', type: 'cash', balance: 400_000, annualContribution: 0 };
/**
 * It has the same balance as `cash`, so the first test also settles a tie: cash pays the premium
 * and the brokerage keeps its 400,000.
 */
const brokerage = { ...cash, id: 'brokerage', type: 'taxable', costBasis: 0 };
const pension = {
  id: 'pension',
  type: 'pension',
  startAge: 65,
  monthlyAmount: 500,
  colaPct: 0,
  survivorPct: 0,
};
const rollover = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 0,
  annualContribution: 0,
};
/**
 * A pension taken as a lump sum pays no income for life, so it must not suppress the card.
 */
const taken = {
  ...pension,
  lumpSumOffer: { amount: 90_000, electionYear: 2026 },
  lumpSumElection: { rolloverAccountId: 'ira' },
};

test('a quarter of the largest savings buys an income for life', () => {
  const ctx = screened({ accounts: [cash, brokerage, rollover, taken] });
  const card = annuitizationHeadroom.screen(ctx);
  expect(card?.evidence).toMatchObject([
    { value: '95' },
    { value: '$400,000', year: 2026 },
    { value: '$100,000', year: 2026 },
    { label: 'Illustrative monthly income (from age 66)', year: 2026 },
  ]);
  const { candidateResult } = previewed(annuitizationHeadroom, ctx).evaluation;
  // The monthly amount is a twelfth of premium times rate, so a full year adds up to the product
  // again.
  expect(candidateResult.years[3]?.incomes.annuity).toBeCloseTo(100_000 * spiaPayoutRate(66), 6);
  expect(candidateResult.years[0]?.balances['brokerage']).toBe(400_000);
});

const bornIn = (year: number, planningAge: number) => [
  { ...ANN, dob: `${year}-05-10`, longevity: { planningAge, source: 'manual' } },
];

test('it is bought on the life that is planned to be long', () => {
  // Ben is listed first but plans only to 80, so the annuity has to fall to Ann.
  const [elder] = bornIn(1950, 80);
  const people = [{ ...elder, id: 'ben', name: 'Ben' }, ANN];
  const household = { filingStatus: 'marriedFilingJointly', people };
  const ctx = screened({ accounts: [cash], household });
  expect(annuitizationHeadroom.screen(ctx)?.rationale).toContain("on Ann's life from age 66");
});

// Someone born in 1930 who plans to 95 is gone before 2026, and someone born in 1976 is 50 then,
// fifteen years short of 65.
test.each([
  ['nobody plans to 95', { household: { people: bornIn(1960, 94) } }],
  ['who did has died', { household: { people: bornIn(1930, 95) } }],
  ['payments would begin in fifteen years', { household: { people: bornIn(1976, 95) } }],
  ['a pension pays for life', { accounts: [cash, pension] }],
  ['there is little to spare', { accounts: [{ ...cash, balance: 249_000 }] }],
])('no card where %s', (_, sections) => {
  const ctx = screened({ accounts: [cash], ...sections });
  expect(annuitizationHeadroom.screen(ctx)).toBeNull();
});
