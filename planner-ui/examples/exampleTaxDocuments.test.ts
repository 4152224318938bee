/*
 * Compares each example with changed versions of itself, to see that the tax cockpit can handle
 * them. Every example is tried with Roth conversions and with late claims, plus whatever scenarios
 * it carries.
 */
import { expect, test } from 'vitest';
import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { EXAMPLE_PLANS } from './examplePlans.ts';

/**
 * Replaces any conversion the example already has, but keeps its other strategies.
 */
const fillBrackets = ({ strategies, ...plan }: Plan): Plan => ({
  ...plan,
  strategies: {
    ...strategies,
    rothConversion: {
      mode: 'fillToTarget',
      target: 'topOfBracket',
      targetValue: 22,
      startYear: EXAMPLE_FIXED_YEAR,
      endYear: EXAMPLE_FIXED_YEAR + 20,
    },
  },
});

/**
 * Other incomes pass through unchanged, so an example without Social Security is compared with a
 * plan equal to itself.
 */
const claimLate = ({ incomes, ...plan }: Plan): Plan => ({
  ...plan,
  incomes: incomes.map((income) =>
    income.type === 'socialSecurity' ? { ...income, claimAge: { years: 70, months: 0 } } : income,
  ),
});

// `computeTaxCockpit` projects each plan twice, and throws if some figures differ even slightly
// between the two.
test.each(EXAMPLE_PLANS)('an adviser can weigh what $id might do', ({ build }) => {
  const plan = build();
  const scenarios = plan.scenarios.flatMap(({ patch }) => {
    const applied = applyScenarioPatch(plan, patch);
    // A refused patch is skipped here, whereas `exampleProjections.test.ts` throws on it.
    return applied.ok ? [applied.plan] : [];
  });
  for (const proposalPlan of [fillBrackets(plan), claimLate(plan), ...scenarios]) {
    const { view, comparison } = computeTaxCockpit({
      baselinePlan: plan,
      proposalPlan,
      startYear: EXAMPLE_FIXED_YEAR,
      objectivePolicyId: 'max-after-tax-estate',
    });
    expect(view.years.length).toBe(comparison.annual.length);
  }
});
