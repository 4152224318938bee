/*
 * Turns a request to move to another state into an edited plan, or into a refusal that says why.
 * The request is checked first. Then earlier moves are folded into the plan, and the patch for the
 * new move is built from that settled plan and applied to it. Last, the result is compared with
 * the household as it was, so that a move that changes nothing is refused.
 */
import { relocationScenarioPatch } from '#engine/compare/relocation/scenarioPatch.ts';
import { isSameJson } from '#engine/foundation/canonicalJson.ts';
import {
  type Household,
  householdPlanningHorizonYear,
  stateForYear,
  stateResidencySegmentsForYear,
} from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { applyScenarioPatchInput } from '#engine/scenarios/patch.ts';
import { modeledStateCodes } from '#engine/tax/stateTax/records/stateParams.ts';
import { firstIssue, validateCalendarYear, validateNumber } from './inputChecks.ts';
import { type LeverBuild, type LeverOutcome, refused } from './leverBuild.ts';

export function buildRelocationLever({
  plan,
  request,
  context: { startYear },
}: LeverBuild<'relocation'>): LeverOutcome {
  const { moveYear, moveMonth = 7 } = request;
  // Normalized before the lookup, so " ca " is accepted as CA. The name of the scenario uses this
  // form too.
  const state = request.state.trim().toUpperCase();
  const issue = firstIssue(
    validateCalendarYear(moveYear, 'Move year'),
    validateNumber(moveMonth, 'Move month', { integer: true, min: 1, max: 12 }),
  );
  if (issue !== null) return refused(issue);
  if (moveYear < startYear) {
    return refused('Move year must be on or after the projection start year.');
  }
  if (!modeledStateCodes().includes(state)) {
    return refused('Destination must be a modeled US state or the District of Columbia.');
  }
  if (moveYear > householdPlanningHorizonYear(plan)) {
    return refused('Move year must be within the household planning horizon.');
  }
  const settled = settledAtStart(plan, startYear);
  const { stateEffectiveTaxPct, localIncomeTaxPct } = plan.assumptions;
  const warnings: string[] = [];
  // Looks at the settled plan, so moves that ended before the projection do not cause this
  // warning.
  if (settled.household.stateMoves.length > 0) {
    warnings.push('This scenario replaces the plan’s existing future state moves.');
  }
  if (stateEffectiveTaxPct > 0) {
    warnings.push(
      `The ${stateEffectiveTaxPct}% flat state-tax override is reset across the entire projection, including years before the move, so modeled destination rules can apply.`,
    );
  }
  if (localIncomeTaxPct > 0) {
    warnings.push(
      `The ${localIncomeTaxPct}% local income-tax rate is reset to 0% across the entire projection, including years before the move.`,
    );
  }
  warnings.push(
    'Relocation models state and local income tax; property tax, sales tax, and cost of living are not inferred.',
  );
  // The patch is derived from the settled plan and has to be applied to that same plan, not to the
  // original.
  const move = relocationScenarioPatch(settled, { state, moveYear, moveMonth }, startYear);
  const applied = applyScenarioPatchInput(settled, move);
  if (!applied.ok) return { ok: false, issues: applied.issues, warnings };
  // Resetting a rate above zero can change the taxes even if the household stays where it is. The
  // residence comparison therefore decides only when both rates are zero.
  const resetsRate = stateEffectiveTaxPct > 0 || localIncomeTaxPct > 0;
  if (!resetsRate && livesAlike(plan, applied.plan.household, startYear)) {
    return refused(
      'The household already lives under the requested effective projection residence schedule.',
      warnings,
    );
  }
  return {
    ok: true,
    name: `Move to ${state} in ${moveYear}, month ${moveMonth}`,
    edited: applied.plan,
    warnings,
  };
}

/**
 * The plan without the moves before `startYear`, as if the household had always lived where they
 * led.
 */
function settledAtStart(plan: Plan, startYear: number): Plan {
  const { household } = plan;
  // With a start year of 2026, a move in 2024 is dropped and the state of 2025 becomes the
  // starting state, while a move in 2026 stays in the list.
  return {
    ...plan,
    household: {
      ...household,
      state: stateForYear(household, startYear - 1),
      stateMoves: household.stateMoves.filter(({ fromYear }) => fromYear >= startYear),
    },
  };
}

function livesAlike(plan: Plan, other: Household, startYear: number): boolean {
  for (let year = startYear; year <= householdPlanningHorizonYear(plan); year += 1) {
    // Compares the segments within each year, so a different month of the same move counts as a
    // difference.
    const segments = stateResidencySegmentsForYear(plan.household, year);
    if (!isSameJson(segments, stateResidencySegmentsForYear(other, year))) return false;
  }
  return true;
}
