/*
 * Runs each example and each of its scenarios through the projection and audits every year of the
 * result, so that a change to the engine or to a household that yields broken figures shows up
 * here.
 */
import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { problemsOfYear } from '#engine/projection/testing/yearAudit.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { EXAMPLE_PLANS } from './examplePlans.ts';

function yearsOf(plan: Plan): readonly YearResult[] {
  return projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR, captureAnnualCashFlow: true }).result
    .years;
}

test.each(EXAMPLE_PLANS)('$id is projected to its last year, with its scenarios', ({ build }) => {
  const plan = build();
  const variants = plan.scenarios.map((scenario) => {
    const applied = applyScenarioPatch(plan, scenario.patch);
    if (!applied.ok) throw new Error(applied.issues.join('; '));
    return applied.plan;
  });
  for (const variant of [plan, ...variants]) {
    const years = yearsOf(variant);
    // Keeps an empty or very short projection from passing, since the loop below would then check
    // little or nothing.
    expect(years.length).toBeGreaterThan(10);
    for (const year of years) {
      const amounts = [year.netWorth, year.tax, ...Object.values(year.balances)];
      expect(amounts.every(Number.isFinite), `${year.year}`).toBe(true);
      expect(problemsOfYear(year)).toEqual([]);
      // A year without `cashFlow` gives undefined here, which is not an empty list and so fails
      // too.
      expect(year.cashFlow?.reconciliation.diagnostics).toEqual([]);
      // Net worth only has to be finite, whereas tax and balances may not go below zero.
      expect(Math.min(year.tax, ...Object.values(year.balances))).toBeGreaterThanOrEqual(0);
    }
  }
});
