import type { RelocationCandidate } from '#engine/compare/relocation/scenarioPatch.ts';

/** A state to compare, as the user enters it. */
export interface CandidateDraft {
  readonly id: string;
  readonly state: string;
  /** The year of the move to the state. Null if the household lives there for the whole plan. */
  readonly moveYear: number | null;
  readonly localRatePct: number;
  readonly spendingDeltaPct: number;
}

export function newCandidate(state: string): CandidateDraft {
  const id = crypto.randomUUID();
  return { id, state, moveYear: null, localRatePct: 0, spendingDeltaPct: 0 };
}

export function draftToCandidate({
  state,
  moveYear,
  localRatePct,
  spendingDeltaPct,
}: CandidateDraft): RelocationCandidate {
  return {
    state,
    ...(moveYear !== null && { moveYear }),
    localRatePct: Math.max(0, localRatePct),
    ...(spendingDeltaPct !== 0 && { spendingDeltaPct }),
  };
}
