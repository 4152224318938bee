/*
 * Checks when the headroom card appears and that its preview holds up in a projection. Starting
 * balances are written as the lifetime cost plus an excess, so the excess is the estate left in
 * 2055 and the expected figures follow from it. The last tests go on to the solved preview.
 */
import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { ANN } from '../../projection/simulate/testing/projected.ts';
import { runScreen } from '../registry.ts';
import { previewed, screened } from '../testing/screened.ts';
import { spendingHeadroom } from './spendingHeadroom.ts';

/** Ann, who spends 10,000 a year until 2055, and pays for Medicare. */
const annWith = (balance: number, expenses: object = {}) =>
  screened({
    accounts: [{ id: 'cash', type: 'cash', balance, annualContribution: 0 }],
    expenses: { baseAnnual: 10_000, ...expenses },
  });

/**
 * The 30 years from 2026 to 2055 at 12,434.8 a year, 373,044 together.
 */
const SPENT = 30 * (10_000 + 2_434.8);

test('an estate that nobody asked for could be spent', () => {
  const card = spendingHeadroom.screen(annWith(SPENT + 290_000));
  // From 2026 to 2055 the detector counts 29 years, so 290,000 is 10,000 a year. Half of that on
  // top of the present 10,000 gives the 15,000 of the patch.
  expect(card).toMatchObject({
    id: 'spending-headroom',
    category: 'sequence-risk',
    rationale: expect.stringContaining('roughly $290,000 of after-tax estate'),
    evidence: [
      { value: '$290,000', year: 2055 },
      { label: 'Bequest target', value: '$0' },
      { value: '$10,000/yr' },
    ],
    action: { patch: { expenses: { baseAnnual: 15_000 } } },
  });
});

// The limit is 250,000 above the bequest target: 249,000 just misses it, and 600,000 less 400,000
// for heirs leaves 200,000. The last case has plenty left, but its spending policy rules it out.
test.each([
  ['the estate is small', SPENT + 249_000, {}],
  ['heirs are to have it', SPENT + 600_000, { bequestTargetDollars: 400_000 }],
  ['the money runs out', SPENT - 1_000, {}],
  ['spending follows the portfolio', SPENT + 900_000, { spendingPolicy: { mode: 'abw' } }],
])('no card where %s', (_, balance, expenses) => {
  const ctx = annWith(balance, expenses);
  expect(spendingHeadroom.screen(ctx)).toBeNull();
  expect(() => spendingHeadroom.evaluate(ctx)).toThrow('Spending headroom not eligible');
});

test('where nobody is left, there is nothing to advise', () => {
  // She has passed this age before the projection starts, which leaves it without years. The
  // detectors have to cope with that.
  const longevity = { planningAge: 60, source: 'manual' };
  const household = { state: 'CA', people: [{ ...ANN, longevity }] };
  const cash = { id: 'cash', type: 'cash', balance: 900_000, annualContribution: 0 };
  const ctx = screened({ household, accounts: [cash] });
  expect(runScreen(ctx)).toEqual([]);
});

test('the previewed level is spent to the end, and leaves what heirs are to have', () => {
  const ctx = annWith(SPENT + 600_000, { bequestTargetDollars: 300_000 });
  const { action, impact, evaluation } = previewed(spendingHeadroom, ctx);
  // The 300,000 above the target, spread over 30 years, is 10,000 a year, so the solved level has
  // to come out just below 20,000.
  expect(action).toMatchObject({ scenarioName: expect.stringMatching(/^Spend \$19,\d00\/yr/) });
  expect(impact.qualitative).toMatch(/sustains about \$19,\d00\/yr .* \$9,\d00\/yr above/);
  const { depletionYear, endingAfterTaxEstate } = evaluation.candidateSummary;
  expect(depletionYear).toBeNull();
  expect(endingAfterTaxEstate).toBeGreaterThanOrEqual(300_000);
  // Less than 20,000 left over is under 670 a year across the plan, so the solver has to stop
  // close to the limit.
  expect(endingAfterTaxEstate).toBeLessThan(320_000);
});

test('the preview owns up to what guardrails take back', () => {
  const spendingPolicy = { mode: 'withdrawalRateGuardrails' };
  const ctx = annWith(SPENT + 600_000, { requiredAnnual: 5_000, spendingPolicy });
  const { impact } = spendingHeadroom.evaluate(ctx);
  expect(impact.qualitative).toMatch(
    /an amount to begin with, .* guardrails begin to cut it in 20/,
  );
});
