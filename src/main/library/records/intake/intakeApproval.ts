import type { RefusalReason } from '#archive-parser/records/answers.ts';
import { finalPlanOf } from '#archive-parser/records/intake/finalPlan.ts';
import type {
  IntakeRefreshBinding,
  IntakeSession,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import { buildReviewedIntakeRefreshPlan } from '#archive-parser/records/intake/refreshSession.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { MAX_INTAKE_RECONSTRUCTION_WORK_BYTES } from '#archive-parser/records/recordLimits.ts';
import type { IntakeApproval } from '#window-bridge/library/intakeApi.ts';
import type { planStore } from '../../plans/plans.ts';

type Plans = ReturnType<typeof planStore>;

/**
 * Writes the plan that results from a decided intake, inside the caller's transaction.
 * `finalPlanJson` is the text of a new plan as the reviewer saw it. It is not used if the intake
 * renews an existing plan.
 */
export function writeApprovedPlan(
  session: IntakeSession,
  finalPlanJson: string,
  plans: Plans,
): IntakeApproval | RefusalReason {
  return session.refresh
    ? renewPlan(session, session.refresh, plans)
    : writeNewPlan(session, finalPlanJson, plans);
}

/**
 * Saves the plan that is built here from the intake. The text that the reviewer saw is only
 * compared with it.
 */
function writeNewPlan(
  { clientId, draftPlanJson, candidates }: IntakeSession,
  finalPlanJson: string,
  plans: Plans,
): IntakeApproval | RefusalReason {
  const work = Buffer.byteLength(draftPlanJson) * Math.max(1, candidates.length);
  if (work > MAX_INTAKE_RECONSTRUCTION_WORK_BYTES) return 'cap_reached';
  const final = finalPlanOf(draftPlanJson, candidates);
  if (!final.ok) return 'corrupted';
  if (parseJson(finalPlanJson) === undefined) return 'invalid_input';
  if (finalPlanJson !== final.json) return 'conflict';
  const ownerId = plans.getPlanClientId(final.plan.id);
  if (ownerId !== undefined && ownerId !== clientId) return 'conflict';
  return writePlan(final.json, clientId, plans);
}

/**
 * Refused if the plan has changed since the intake was created, because those changes would be
 * lost.
 */
function renewPlan(
  { clientId, candidates }: IntakeSession,
  binding: IntakeRefreshBinding,
  plans: Plans,
): IntakeApproval | RefusalReason {
  const { targetPlanId, basePlanJson, baseUpdatedAtIso } = binding;
  const current = plans.loadPlanSnapshotForClient(clientId, targetPlanId);
  if (!current.ok) return current.reason === 'corrupted' ? 'corrupted' : 'conflict';
  const { json, updatedAtIso } = current.value;
  if (json !== basePlanJson || updatedAtIso !== baseUpdatedAtIso) return 'conflict';
  const renewed = buildReviewedIntakeRefreshPlan(binding, candidates);
  if (renewed === null) return 'invalid_state';
  return renewed === json
    ? { ...(plans.getPlanSummary(targetPlanId) as PlanSummary), planWritten: false }
    : writePlan(renewed, clientId, plans);
}

function writePlan(json: string, clientId: string, plans: Plans): IntakeApproval | RefusalReason {
  const prepared = plans.preparePlanSave({ json, clientId });
  if (!prepared.ok) return prepared.reason;
  const written = plans.writePlanWithin(prepared.value);
  return written.ok ? { ...written.value, planWritten: true } : written.reason;
}
