import type { DecisionCandidate, RetirementActionReadiness } from '../decisions/candidate.ts';
import { canonicalScenarioJson } from '../foundation/canonicalJson.ts';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import { roundDollars } from './conversions.ts';

/** Leaves out what would change the plan as an earlier candidate does. */
export function dedupeCandidates(candidates: readonly DecisionCandidate[]): DecisionCandidate[] {
  const keys = new Set<string>();
  return candidates.filter((candidate) => {
    const key = candidateEquivalenceKey(candidate);
    const isNew = !keys.has(key);
    keys.add(key);
    return isNew;
  });
}

/** The same for all candidates that change a plan alike, whatever they are called. */
export function candidateEquivalenceKey({
  planPatch,
  conversions,
  retirementActionReadiness,
}: DecisionCandidate): string {
  return canonicalScenarioJson({
    patch: planPatch ?? null,
    conversions:
      conversions
        ?.map(({ year, amount }) => ({ year, amount: roundDollars(amount) }))
        .filter(({ amount }) => amount > 0)
        .sort((a, b) => a.year - b.year) ?? null,
    readiness: retirementActionReadiness ? readinessKey(retirementActionReadiness) : null,
  });
}

/** Why a candidate cannot be carried out makes it no other one. */
function readinessKey(readiness: RetirementActionReadiness) {
  if (readiness.state === 'exploratoryNonActionable') return { state: readiness.state };
  const actionRequestIds = readiness.actionRequestIds.toSorted(compareCodeUnits);
  return { state: readiness.state, actionRequestIds };
}
