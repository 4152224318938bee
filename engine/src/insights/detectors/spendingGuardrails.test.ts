/*
 * Checks the guardrail card through `screen` and one preview, on plans whose yearly cost is known:
 * 10,000 of spending plus 2,434.8 of Medicare. Because that cost repeats, the money left and the
 * year in which it runs out can be worked out by hand.
 */
import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { previewed, screened } from '../testing/screened.ts';
import { spendingGuardrails } from './spendingGuardrails.ts';

/** Leaves `left` at the end of 2026, after a year of spending and of Medicare. */
const annWith = (left: number, expenses: object = {}) =>
  screened({
    accounts: [{ id: 'cash', type: 'cash', balance: left + 12_434.8, annualContribution: 0 }],
    expenses: { baseAnnual: 10_000, ...expenses },
  });

// Without a required amount the floor is 80% of 10,000. A required 9,000 is taken as it stands,
// and the label changes with it.
test.each([
  [{}, '$8,000', /^Illustrative/],
  [{ requiredAnnual: 9_000 }, '$9,000', /^Required/],
])('with %j nothing cuts spending below %s', (expenses, floor, label) => {
  const card = spendingGuardrails.screen(annWith(400_000, expenses));
  expect(card).toMatchObject({ severity: 'info', rationale: expect.stringContaining(floor) });
  expect(card?.evidence).toEqual([
    { label: expect.stringMatching(label), value: floor, year: 2026 },
    { label: 'Investable assets', value: '$400,000 at the end of 2026', year: 2026 },
  ]);
});

test('a household that runs out of money gains years', () => {
  // Together with the first year's 12,434.8 this is 20 years of costs, 2026 to 2045, so 2046 is
  // the first year that cannot be paid.
  const ctx = annWith(19 * 12_434.8);
  expect(spendingGuardrails.screen(ctx)).toMatchObject({
    severity: 'attention',
    evidence: [{}, {}, { label: 'Projected depletion year', value: '2046', year: 2046 }],
  });
  const { evaluation } = previewed(spendingGuardrails, ctx);
  expect(evaluation.deltas.moneyLastsYears).toBe(2);
});

const pension = {
  id: 'pension',
  type: 'pension',
  startAge: 60,
  monthlyAmount: 3_000,
  colaPct: 0,
  survivorPct: 0,
};

// The last two cases keep 400,000, well over the asset minimum, so it is the spending check that
// refuses them.
test.each([
  ['there is nothing to protect', screened({ accounts: [pension] })],
  ['nothing is spent', annWith(400_000, { baseAnnual: 0 })],
  [
    'spending bends already',
    annWith(400_000, { spendingPolicy: { mode: 'withdrawalRateGuardrails' } }),
  ],
])('no card where %s', (_, ctx) => {
  expect(spendingGuardrails.screen(ctx)).toBeNull();
});
