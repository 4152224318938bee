import { type PlanWithStateFacts, storedStateFacts } from './storedStateFacts.ts';

export type EvidenceCategory = 'hsa' | 'qcd' | 'iraBasis';

/**
 * What the plan says of a year's evidence in a state: "complete", so that a missing row is a
 * certified none, or "unknown", so that even the stored rows are only some. Without a mark the rows
 * speak for themselves, and no rows mean that nothing is known.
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
