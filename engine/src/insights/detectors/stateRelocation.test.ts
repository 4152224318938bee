/*
 * Runs the state relocation detector on a small plan with a level pension, in which the state, its
 * tax override and planned moves vary from test to test. The tests cover the amount that the
 * preview tells, the wording of the tax rate, the cases without a card and the fallback when the
 * comparison fails.
 */
import { expect, test } from 'vitest';
import { previewed, screened } from '../testing/screened.ts';
import { stateRelocation } from './stateRelocation.ts';

/** Ann, who lives on a pension of 48,000 for thirty years. */
const annIn = (state: string, assumptions: object = {}, stateMoves: object[] = []) =>
  screened({
    household: { state, stateMoves },
    accounts: [
      {
        id: 'pension',
        type: 'pension',
        startAge: 60,
        monthlyAmount: 4_000,
        colaPct: 0,
        survivorPct: 0,
      },
      { id: 'cash', type: 'cash', balance: 100_000, annualContribution: 0 },
    ],
    expenses: { baseAnnual: 20_000 },
    assumptions,
  });

test('the preview brings what the card says that staying costs', () => {
  const ctx = annIn('AL');
  const { impact, action, evaluation } = previewed(stateRelocation, ctx);
  expect(action).toMatchObject({ scenarioName: 'Relocate to FL (illustrative)' });
  // If the sentence is not found, `costs` is empty and converts to 0, so the next check fails.
  const [, costs = ''] =
    /staying in AL costs about \$([\d,]+) of/.exec(impact.qualitative ?? '') ?? [];
  expect(Number(costs.replaceAll(',', ''))).toBeGreaterThan(50_000);
  // The cost of staying is the tax that the move saves, hence the minus sign. A precision of -1
  // accepts a difference below 5 dollars, as the text carries no cents.
  expect(-evaluation.deltas.lifetimeTax).toBeCloseTo(Number(costs.replaceAll(',', '')), -1);
  expect(evaluation.deltas.endingAfterTaxEstate).toBeCloseTo(-evaluation.deltas.lifetimeTax, 2);
});

test.each([
  ['AL', {}, 'AL (up to 5% top statutory income-tax rate)', 'up to 5%'],
  ['TX', { stateEffectiveTaxPct: 3 }, 'TX (3.0% modeled override)', '3.0%'],
  ['AL', { stateEffectiveTaxPct: 0.25 }, 'AL (0.3% modeled override)', '0.3%'],
  ['AL', { stateEffectiveTaxPct: 0.05 }, 'AL (0.05% modeled override)', '0.05%'],
])('%s with %j is told as %s', (state, assumptions, home, rate) => {
  const card = stateRelocation.screen(annIn(state, assumptions));
  expect(card?.evidence.map(({ value }) => value)).toEqual([home, rate]);
});

test.each([
  ['the state taxes no income', annIn('TX')],
  ['there is nowhere better to go', annIn('FL', { stateEffectiveTaxPct: 3 })],
  ['a move is planned', annIn('AL', {}, [{ fromYear: 2030, fromMonth: 7, state: 'TN' }])],
])('no card where %s', (_, ctx) => {
  expect(stateRelocation.screen(ctx)).toBeNull();
});

// The card is screened with the intact context. Only `evaluate` gets the `deflate` that throws,
// and it must hand back the card's own action and impact.
test('the card stands where the states cannot be compared', () => {
  const ctx = annIn('AL');
  const deflate = () => {
    throw new RangeError('outside the projection');
  };
  const { action, impact } = stateRelocation.screen(ctx) ?? {};
  const failing = { ...ctx, projection: { ...ctx.projection, deflate } };
  expect(stateRelocation.evaluate(failing)).toEqual({ action, impact });
});
