import { type PlanWithStateFacts, storedStateFacts } from './storedStateFacts.ts';

export type EvidenceCategory = 'hsa' | 'qcd' | 'iraBasis';

/**
 * What the plan says about a year's evidence in a state. `complete`: there is nothing besides the
 * stored rows. `unknown`: there may be more than the stored rows. Undefined: the plan does not say.
 * Then the stored rows count as they are, but having none does not mean that there was nothing.
 */
export function evidenceMark(
  plan: Pick<PlanWithStateFacts, 'stateTaxFacts'>,
  year: number,
  state: string | undefined,
  category: EvidenceCategory,
): 'complete' | 'unknown' | undefined {
  if (state === undefined) return undefined;
  return storedStateFacts(plan)
    .completeness.get(year)
    ?.find((row) => isSameState(row.state, state))?.[category];
}

export function evidenceComplete(
  plan: Pick<PlanWithStateFacts, 'stateTaxFacts'>,
  year: number,
  state: string | undefined,
  category: EvidenceCategory,
): boolean {
  return evidenceMark(plan, year, state, category) === 'complete';
}

/** State codes are stored in whichever case they were entered. */
export function isSameState(one: string, other: string): boolean {
  return one.toUpperCase() === other.toUpperCase();
}
