import { cloneJson } from '#engine/foundation/jsonValues.ts';
import { acaContractRemovalFor } from '#engine/model/acaContractRemovals.ts';
import type { HealthcareConfig } from '#engine/model/plan.ts';
import type { ReportEvidence } from './reportBlocks.ts';

/**
 * Copies the findings for a report. If a year's ACA credit is unknown because an edit of the plan
 * has removed its details, the copy names that edit: the report is read without its plan.
 */
export function snapshotFindings(
  findings: ReportEvidence | undefined,
  healthcare: Pick<HealthcareConfig, 'acaYearsRemoved'>,
): ReportEvidence | null {
  if (!findings) return null;
  const copy = cloneJson(findings);
  if (!copy.claimAge?.unpricedAca) return copy;
  const unpricedAca = copy.claimAge.unpricedAca.map((unpriced) => {
    const removedBy = unpriced.reasons.includes('missing-year-contract')
      ? acaContractRemovalFor(healthcare, unpriced.year)
      : null;
    return removedBy === null ? unpriced : { ...unpriced, removedBy };
  });
  return { ...copy, claimAge: { ...copy.claimAge, unpricedAca } };
}
