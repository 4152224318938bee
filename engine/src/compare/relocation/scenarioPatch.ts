import type { JsonRecord } from '../../foundation/jsonValues.ts';
import type { Plan } from '../../model/planSchema.ts';

/** Where a household might live. */
export interface RelocationCandidate {
  /** Two letters, upper or lower case. */
  readonly state: string;
  /** If absent or before the start of the plan, the household lives in `state` from the start. */
  readonly moveYear?: number;
  /** July if absent. */
  readonly moveMonth?: number;
  /** Also applies to the years before a move. If absent, there is no local tax. */
  readonly localRatePct?: number;
  /** By how many percent `expenses.baseAnnual` changes. Also applies to the years before a move. */
  readonly spendingDeltaPct?: number;
}

const DEFAULT_MOVE_MONTH = 7;

/**
 * The patch with which the household lives in the candidate's state, or moves there. It removes the
 * household's own planned moves.
 */
export function relocationScenarioPatch(
  { household, assumptions, expenses }: Pick<Plan, 'household' | 'assumptions' | 'expenses'>,
  candidate: RelocationCandidate,
  startYear: number,
): JsonRecord {
  const { stateEffectiveTaxPct, localIncomeTaxPct } = assumptions;
  const localRatePct = Math.max(0, candidate.localRatePct ?? 0);
  const changed = {
    // Removes a flat state rate, because it would replace the rules of the compared state.
    ...(stateEffectiveTaxPct > 0 && { stateEffectiveTaxPct: 0 }),
    ...(localIncomeTaxPct !== localRatePct && { localIncomeTaxPct: localRatePct }),
  };
  const { spendingDeltaPct = 0 } = candidate;
  const spending = Math.round(expenses.baseAnnual * (1 + spendingDeltaPct / 100));
  return {
    household: residence(household, candidate, startYear),
    ...(Object.keys(changed).length > 0 && { assumptions: changed }),
    ...(spendingDeltaPct !== 0 && { expenses: { baseAnnual: Math.max(0, spending) } }),
  };
}

function residence(
  { stateMoves }: Plan['household'],
  { state: code, moveYear, moveMonth = DEFAULT_MOVE_MONTH }: RelocationCandidate,
  startYear: number,
): JsonRecord {
  const state = code.toUpperCase();
  if (moveYear === undefined || moveYear < startYear) return { state, stateMoves: [] };
  // Until the move, the household lives where its earlier moves have led.
  const past = stateMoves.filter(({ fromYear }) => fromYear < startYear);
  return { stateMoves: [...past, { fromYear: moveYear, fromMonth: moveMonth, state }] };
}
