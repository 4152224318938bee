/*
 * Opens a plan and a baseline and proves by their hashes that they are still the ones a comparison
 * used. Ownership is checked first, then the baseline, then the plan, and the first failure
 * decides the reason. Reading the current plan with its fingerprints is a step of its own, which
 * CPA memos use as well.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import { parseBaselinePlan } from '#archive-parser/records/plans/baselineRules.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import type { Plan } from '#engine/model/plan.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { orNull } from '../../../sealedDatabase/corruptRecord.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import { hasRow, rowOf } from '../../database/recordTable.ts';
import type { baselineStore } from '../../plans/planBaselines.ts';
import type { planStore } from '../../plans/plans.ts';

export interface PlanSources {
  readonly plans: Pick<ReturnType<typeof planStore>, 'getPlanClientId' | 'loadPlan'>;
  readonly baselines: Pick<ReturnType<typeof baselineStore>, 'openVerifiedBaseline'>;
}

/** A run of the tax cockpit: the plan and the baseline that it compared, with their hashes. */
interface ComparedRun {
  readonly clientId: string;
  readonly planId: string;
  readonly baselineId: string;
  /**
   * The digest of the plan's stored text. The snapshot hashes are calculated from parsed plans
   * instead, so the two can change independently.
   */
  readonly planDocumentSha256: string;
  readonly baselineSnapshotHash: string;
  readonly proposalSnapshotHash: string;
}

/** Returns the two plans that `run` compared, if the library still has both unchanged. */
export function openComparedPlans(
  port: StorePort,
  { plans, baselines }: PlanSources,
  run: ComparedRun,
): Answer<{ readonly baseline: Plan; readonly proposal: Plan }> {
  const { clientId, planId } = run;
  const owner = plans.getPlanClientId(planId);
  if (!hasRow(port, 'clients', clientId) || owner === undefined) return refuse('not_found');
  // The plan exists but belongs to another client, which is an inconsistent run rather than a
  // missing record.
  if (owner !== clientId) return refuse('invalid_input');

  const row = rowOf(port, 'plan_baselines', run.baselineId);
  // A missing row yields undefined here, so an unknown baseline and one of another client are
  // refused alike.
  if (row?.client_id !== clientId) return refuse('invalid_input');
  const baseline = orNull(() => baselines.openVerifiedBaseline(row));
  if (!baseline) return refuse('corrupted');
  // Calculated again, because an earlier engine may have stored another hash for the same baseline.
  if (parsedPlanSnapshotHash(baseline.plan) !== run.baselineSnapshotHash) {
    return refuse('invalid_input');
  }

  const proposal = openCurrentPlan(plans, planId);
  if (!proposal.ok) return proposal;
  const { plan, documentSha256, snapshotHash } = proposal.value;
  // Both must match. Renaming a plan changes its text digest though not its snapshot hash, and
  // that is enough for a refusal here, whereas a memo is still drafted.
  const isAsCompared =
    documentSha256 === run.planDocumentSha256 && snapshotHash === run.proposalSnapshotHash;
  return isAsCompared
    ? answer({ baseline: baseline.plan, proposal: plan })
    : refuse('invalid_input');
}

interface CurrentPlan {
  readonly plan: Plan;
  readonly documentSha256: string;
  readonly snapshotHash: string;
}

/** A plan as the library has it now, with its fingerprints. */
export function openCurrentPlan(
  { loadPlan }: Pick<PlanSources['plans'], 'loadPlan'>,
  planId: string,
): Answer<CurrentPlan, 'not_found' | 'corrupted' | 'invalid_input'> {
  const text = loadPlan(planId);
  if (!text.ok) return text;
  // Text that loads but does not parse as a plan gives 'invalid_input', while reasons from loading
  // are passed on as they are.
  const read = parseBaselinePlan(text.value);
  if (!read) return refuse('invalid_input');
  return answer({
    plan: read.plan,
    documentSha256: sha256Prefixed(text.value),
    snapshotHash: parsedPlanSnapshotHash(read.plan),
  });
}
