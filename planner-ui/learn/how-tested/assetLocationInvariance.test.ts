import { expect, test } from 'vitest';
import type { Strategies } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';

test('an untaxed conversion between accounts of one mix changes no total', () => {
  const kept = yearsWith({ mode: 'none' });
  // The amounts are smaller than the standard deduction, so no tax is due.
  const conversions = kept.map(({ year }) => ({ year, amount: 10_000 }));
  const converted = yearsWith({ mode: 'manual', conversions });
  expect(converted.map(({ rothConversion }) => rothConversion)).toEqual(kept.map(() => 10_000));
  for (const [index, { tax, investableTotal }] of converted.entries()) {
    expect(tax).toBe(0);
    expect(investableTotal).toBeCloseTo(kept[index]?.investableTotal ?? Number.NaN, 2);
  }
});

/** The years of a person without income, before withdrawals are required. */
function yearsWith(rothConversion: Strategies['rothConversion']) {
  const plan = exampleOf('early-retiree-aca');
  plan.incomes = [];
  plan.expenses.baseAnnual = 0;
  plan.strategies.rothConversion = rothConversion;
  for (const person of plan.household.people) person.longevity.planningAge = 74;
  for (const account of plan.accounts) {
    if (account.type !== 'traditional' && account.type !== 'roth') continue;
    const weights = { usStocks: 40, intlStocks: 10, bonds: 40, cash: 10 };
    account.allocation = { mode: 'static', rebalancing: 'annual', weights };
  }
  return projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR }).result.years;
}
