/*
 * Runs whole optimizer requests for a retired household and checks when another claim age replaces
 * the plan's own, what its gain is measured against, and why the search may be refused. Most cases
 * go through `optimized`, which fixes the start year and keeps the search effort small.
 */
import '../params/testing/lawKnownIn2026.ts';
import { describe, expect, it, test } from 'vitest';
import type { Plan } from '../model/planSchema.ts';
import { projectPlan } from '../projection/projectPlan.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { runOptimizeRequest } from './runRequest.ts';

const optimized = (plan: Plan) =>
  runOptimizeRequest({
    plan,
    startYear: 2026,
    coOptimizeClaimAge: true,
    searchSimulationBudget: 0,
    convergenceIterations: 1,
  });

const withClaimAt = (years: number): Plan => ({
  ...RETIRED_HOUSEHOLDS.single,
  incomes: RETIRED_HOUSEHOLDS.single.incomes.map((income) =>
    income.type === 'socialSecurity' ? { ...income, claimAge: { years, months: 0 } } : income,
  ),
});

test('a later claim that leaves more wins, with the conversions that suit it', async () => {
  // The plan's own age of 64 is none of the canonical ones. Since 62 already lies in the past in
  // 2026, three combinations are evaluated: 64 itself, 67 and 70.
  const plan = withClaimAt(64);
  const { claimAge, tournament } = await optimized(plan);
  // The claim at 70 does not win, because its best schedule is the solver's, which cannot be
  // carried out.
  expect(claimAge).toMatchObject({
    outcome: 'searched',
    combinationsEvaluated: 3,
    winningClaimLabel: 'ann claims Social Security at 67 (FRA)',
    winningClaimPatch: { incomes: [{ id: 'ann-benefit', claimAge: { years: 67, months: 0 } }] },
    estateYear: 2054,
  });
  const { currentClaimExactEstate = 0, jointExactEstate = 0 } = claimAge ?? {};
  expect(claimAge?.claimChangeEstateGain).toBe(jointExactEstate - currentClaimExactEstate);
  expect(claimAge?.claimChangeEstateGain).toBeGreaterThan(1_000);

  // The gain is measured against the plan as it is, not against one with the other claim age.
  const { endingAfterTaxEstate } = projectPlan(plan, { startYear: 2026 }).summary;
  // The winner's baseline must be the plan with the claim at 64, although the conversions were
  // found for the claim at 67.
  const { baseline, afterTaxEstateDelta = 0 } = tournament.winnerValidation ?? {};
  expect(baseline?.endingAfterTaxEstate).toBe(endingAfterTaxEstate);
  expect(afterTaxEstateDelta).toBeCloseTo(jointExactEstate - endingAfterTaxEstate, 2);
  // The rows are shifted by the same amounts as the winner's figures, so the best row agrees with
  // the winner to within half a dollar.
  const best = Math.max(...tournament.candidates.map((row) => row.afterTaxEstateDelta));
  expect(best).toBeCloseTo(afterTaxEstateDelta, 0);
});

test('whoever tries other claims too gets no worse answer', async () => {
  // The clone keeps the shortened planning age out of the shared household, which other tests use.
  const plan = structuredClone(RETIRED_HOUSEHOLDS.single);
  for (const { longevity } of plan.household.people) longevity.planningAge = 72;
  const request = { plan, startYear: 2026 };
  const { tournament } = await runOptimizeRequest(request);
  const { claimAge } = await runOptimizeRequest({ ...request, coOptimizeClaimAge: true });
  // The plan's own claim age is optimized with the same options as in a plain request, so the two
  // estates must be exactly equal.
  expect(claimAge?.currentClaimExactEstate).toBe(
    tournament.winnerValidation?.candidate.endingAfterTaxEstate,
  );
});

describe('no other claim is tried', () => {
  const { expenses } = RETIRED_HOUSEHOLDS.single;
  // Premiums before 65 with the credit switched on leave 2026 to 2028 without a price for the
  // credit, which is enough to refuse the search.
  const healthcare = {
    ...expenses.healthcare,
    pre65MonthlyPremiumPerPerson: 900,
    applyAcaCredit: true,
  };

  it.each<[string, Plan, object]>([
    ['without one', { ...RETIRED_HOUSEHOLDS.single, incomes: [] }, { outcome: 'no-claims' }],
    [
      'once it is made',
      withClaimAt(62),
      {
        outcome: 'already-claimed',
        alreadyClaimed: [{ personId: 'ann', claimYear: 2025, claimAge: { years: 62 } }],
      },
    ],
    [
      'while a marketplace credit has no price',
      { ...RETIRED_HOUSEHOLDS.single, expenses: { ...expenses, healthcare } },
      { outcome: 'aca-unpriced', unpricedAca: [{ year: 2026 }, { year: 2027 }, { year: 2028 }] },
    ],
  ])('%s', async (_, plan, expected) => {
    // The one combination is the plan as it stands. `toMatchObject` also compares the length of
    // arrays, so the listed years and claims must be complete.
    expect((await optimized(plan)).claimAge).toMatchObject({
      combinationsEvaluated: 1,
      winningClaimPatch: null,
      claimChangeEstateGain: 0,
      ...expected,
    });
  });
});
