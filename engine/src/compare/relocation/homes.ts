import { stateForYear } from '../../model/household.ts';
import type { Plan } from '../../model/planSchema.ts';
import { applyScenarioPatch } from '../../scenarios/applyScenario.ts';
import { type RelocationCandidate, relocationScenarioPatch } from './scenarioPatch.ts';

export const MAX_RELOCATION_CANDIDATES = 5;

/** The household in one of the compared homes. */
export interface RelocatedHome {
  readonly id: string;
  readonly label: string;
  /** Null for the plan as it is. */
  readonly candidate: RelocationCandidate | null;
  /** Why the candidate does not fit the plan. */
  readonly error: string | null;
  /** Null if the candidate does not fit the plan. */
  readonly plan: Plan | null;
}

/** Where the household lives, then the first `MAX_RELOCATION_CANDIDATES` candidates. */
export function homesOf(
  plan: Plan,
  candidates: readonly RelocationCandidate[],
  startYear: number,
): RelocatedHome[] {
  const baseline = {
    id: 'baseline',
    label: baselineLabel(plan),
    candidate: null,
    error: null,
    plan,
  };
  const others = candidates.slice(0, MAX_RELOCATION_CANDIDATES).map((candidate, index) => {
    const applied = applyScenarioPatch(plan, relocationScenarioPatch(plan, candidate, startYear));
    return {
      id: `candidate-${index}`,
      label: candidateLabel(candidate),
      candidate,
      error: applied.ok ? null : `Candidate is invalid: ${applied.issues.join('; ')}`,
      plan: applied.ok ? applied.plan : null,
    };
  });
  return [baseline, ...others];
}

function baselineLabel({ household }: Plan): string {
  const last = stateForYear(household, Number.MAX_SAFE_INTEGER);
  return last === household.state ? `Stay in ${last}` : `Your plan (${household.state} → ${last})`;
}

export function candidateLabel({ state, moveYear }: RelocationCandidate): string {
  const code = state.toUpperCase();
  return moveYear === undefined ? code : `${code} (move ${moveYear})`;
}
