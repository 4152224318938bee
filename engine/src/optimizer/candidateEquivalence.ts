import type { DecisionCandidate, RetirementActionReadiness } from '../decisions/candidate.ts';
import { canonicalScenarioJson } from '../foundation/canonicalJson.ts';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import { roundDollars } from './conversions.ts';

/** Leaves out candidates that would change the plan in the same way as an earlier one. */
export function dedupeCandidates(candidates: readonly DecisionCandidate[]): DecisionCandidate[] {
  const keys = new Set<string>();
  return candidates.filter((candidate) => {
    const key = candidateEquivalenceKey(candidate);
    const isNew = !keys.has(key);
    keys.add(key);
    return isNew;
  });
}

/** Candidates with the same changes and readiness have the same key, whatever their names. */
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

/** Leaves out `reason`, because another reason does not make it another candidate. */
function readinessKey(readiness: RetirementActionReadiness) {
  if (readiness.state === 'exploratoryNonActionable') return { state: readiness.state };
  const actionRequestIds = readiness.actionRequestIds.toSorted(compareCodeUnits);
  return { state: readiness.state, actionRequestIds };
}
