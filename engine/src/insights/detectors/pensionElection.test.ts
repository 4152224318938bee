import { expect, test } from 'vitest';
import { analyzePensionElections } from '../pensionElections.ts';
import { previewed, screened } from '../testing/screened.ts';
import { pensionElection } from './pensionElection.ts';

const offered = (amount: number, changes: object = {}) => ({
  id: 'pension',
  name: 'Mill pension',
  type: 'pension',
  startAge: 67,
  monthlyAmount: 2_000,
  colaPct: 0,
  survivorPct: 0,
  lumpSumOffer: { amount, electionYear: 2027 },
  ...changes,
});
const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 50_000,
  annualContribution: 0,
};

const cash = { id: 'cash', type: 'cash', balance: 90_000, annualContribution: 0 };

test('a taken lump sum grows the IRA in place of the payments', () => {
  const ctx = screened({ accounts: [cash, offered(300_000), ira] });
  expect(pensionElection.screen(ctx)).toMatchObject({
    title: 'Pension election pending: $300,000 lump sum vs lifetime annuity',
    evidence: [{ value: '$300,000', year: 2027 }, { value: '2027' }, { year: 2026 }, {}],
  });
  const { years } = previewed(pensionElection, ctx).evaluation.candidateResult;
  expect(years[1]?.balances['ira']).toBe(350_000);
  expect(years[2]?.incomes.pension).toBe(0);
});

test('whoever has no IRA gets one for it', () => {
  const ctx = screened({ accounts: [cash, offered(300_000)] });
  const { years } = previewed(pensionElection, ctx).evaluation.candidateResult;
  expect(years[1]?.balances['pension-rollover-2026-pension']).toBe(300_000);
});

const [analysis] = analyzePensionElections(screened({ accounts: [offered(1)] }).plan, 2026);
const worth = analysis?.presentValueAtCurveRate ?? Number.NaN;

test.each([
  [worth / 1.06, /the annuity's discounted value \(~\$[\d,]+\) is above the offer/],
  [worth / 1.04, /the offer and the annuity's discounted value \(~\$[\d,]+\) are close/],
  [worth / 0.94, /the offer is above the annuity's discounted value \(~\$[\d,]+\)/],
])('an offer of %d is held against what the pension is worth', (amount, words) => {
  const card = pensionElection.screen(screened({ accounts: [offered(amount)] }));
  expect(card?.rationale).toMatch(words);
});

test.each([
  ['the offer has lapsed', { lumpSumOffer: { amount: 300_000, electionYear: 2025 } }],
  ['the offer is taken', { lumpSumElection: { rolloverAccountId: 'ira' } }],
])('no card where %s', (_, changes) => {
  const ctx = screened({ accounts: [offered(300_000, changes), ira] });
  expect(pensionElection.screen(ctx)).toBeNull();
});
