import type { RelocationRow } from '#engine/compare/relocation/compareCandidates.ts';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import { type StateMove, stateForYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { usStateName } from '../../kit/usStates.ts';

export const plannedMoves = ({ household }: Plan, startYear: number): readonly StateMove[] =>
  household.stateMoves.filter(({ fromYear }) => fromYear >= startYear);

/**
 * Says where the household plans to move, and what that saves or how to see it. Null without
 * planned moves, or if a flat state tax hides what they save.
 */
export function plannedMovesText(
  plan: Plan,
  startYear: number,
  rows: readonly RelocationRow[],
): string | null {
  const moves = plannedMoves(plan, startYear);
  if (moves.length === 0 || plan.assumptions.stateEffectiveTaxPct > 0) return null;
  const places = moves.map(({ state, fromYear }) => `to ${usStateName(state)} in ${fromYear}`);
  return `Your plan moves ${joinNatural(places)}. ${savedText(plan, startYear, rows)}`;
}

/**
 * Compares the taxes of the plan, which includes the moves, with those of a row that stays in the
 * present state. If there is no such row, says how to add one.
 */
function savedText(
  { household, assumptions: { localIncomeTaxPct } }: Plan,
  startYear: number,
  [baseline, ...others]: readonly RelocationRow[],
): string {
  const state = stateForYear(household, startYear - 1);
  const home = usStateName(state);
  const staying = others.find(
    ({ candidate, error }) =>
      error === null &&
      candidate?.state === state &&
      candidate.moveYear === undefined &&
      candidate.localRatePct === localIncomeTaxPct &&
      !candidate.spendingDeltaPct,
  );
  if (!baseline || !staying) {
    const local =
      localIncomeTaxPct > 0 ? `, with a local income tax of ${localIncomeTaxPct}%,` : '';
    return `To see what that saves, add ${home} above${local} and compare again.`;
  }
  const saved = staying.lifetimeTaxesAndPenalties - baseline.lifetimeTaxesAndPenalties;
  const amount = fmtMoney(Math.abs(saved));
  return saved >= 0
    ? `That saves ${amount} in taxes against staying in ${home}.`
    : `That costs ${amount} more in taxes than staying in ${home}.`;
}
