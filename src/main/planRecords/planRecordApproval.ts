import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import { evaluateApprovalPolicy } from '#archive-parser/records/planRecords/planRecordApprovalPolicy.ts';
import {
  nextPlanRecordLifecycle,
  occupiesApprovedLineage,
} from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type {
  LivePlanRecord,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { capturePolicyFromSettings } from '#archive-parser/records/planRecords/recordGovernanceRules.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LifecycleUpdate } from '../library/records/planRecords.ts';
import { loadForStep, type RecordStep, supersededBy } from './planRecordLifecycle.ts';

export interface PlanRecordApproval {
  readonly expectedRevision: number;
  /**
   * Whether the approver has confirmed that they are approving their own record. Needed only if
   * they are.
   */
  readonly attestedSelfApproval: boolean;
  readonly approvalNote: string;
}

/**
 * Makes a record the approved one of its plan. The approved record before it is superseded, and so
 * are other records with the same predecessor that waited for approval.
 */
export function approvePlanRecord(
  store: LibraryStore,
  actor: AdvisorIdentity,
  id: string,
  { expectedRevision, attestedSelfApproval, approvalNote }: PlanRecordApproval,
): Answer<StoredPlanRecord> {
  return store.transact(() => {
    const loaded = loadForStep(store, id, expectedRevision, 'pending-approval');
    if (!loaded.ok) return loaded;
    const record = loaded.value;
    const settings = store.getRecordGovernanceSettings();
    if (!settings.ok) return settings;
    const { advisor, capturePolicy } = record.body.payload;
    const policy = evaluateApprovalPolicy({
      creatorAccountId: advisor.accountId,
      approverAccountId: actor.accountId,
      captured: capturePolicy,
      current: capturePolicyFromSettings(settings.value ?? { advisorIdentities: [] }),
      attestedSelfApproval,
    });
    if (!policy.ok) return policy;

    const step = { actor, atIso: store.now().toISOString() };
    const replaced = replacedRecord(store, record, step);
    if (!replaced.ok) return replaced;
    const rivals = outrunRecords(store, record, step);
    if (!rivals.ok) return rivals;
    const next = nextPlanRecordLifecycle(
      record.lifecycle,
      { kind: 'approved', ...step, attestedSelfApproval },
      {
        status: 'approved',
        approval: {
          approvedBy: actor,
          approvedAtIso: step.atIso,
          approvalNote,
          attestedSelfApproval,
          policy: policy.value,
        },
      },
    );
    if (!next) return refuse('invalid_input');
    const updated = store.updatePlanRecordLifecycles([
      { id, expectedRevision, next },
      ...replaced.value,
      ...rivals.value,
    ]);
    return updated.ok ? answer(updated.value[0] as StoredPlanRecord) : updated;
  });
}

/**
 * Returns the update that supersedes the approved record on which this one is based. Empty if this
 * record has no predecessor.
 */
function replacedRecord(
  store: LibraryStore,
  { id, clientId, sourcePlanId, predecessorRecordId }: LivePlanRecord,
  step: RecordStep,
): Answer<readonly LifecycleUpdate[]> {
  if (predecessorRecordId === null) {
    // An approved record of the plan prevents this approval, and so does an unreadable record,
    // which may be approved. Superseded records do not: if a partial backup contained nothing else,
    // the plan could never have an approved record again.
    const occupant = store
      .listPlanRecords({ clientId, sourcePlanId })
      .find((other) => other.kind === 'corrupted' || occupiesApprovedLineage(other.lifecycle));
    if (!occupant) return answer([]);
    return refuse(occupant.kind === 'corrupted' ? 'corrupted' : 'conflict');
  }
  const loaded = store.loadPlanRecord(predecessorRecordId);
  if (!loaded.ok) return loaded;
  const predecessor = loaded.value;
  if (predecessor.kind === 'purged') return refuse('invalid_state');
  const isOfPlan = predecessor.clientId === clientId && predecessor.sourcePlanId === sourcePlanId;
  if (!isOfPlan) return refuse('invalid_input');
  if (!occupiesApprovedLineage(predecessor.lifecycle)) return refuse('conflict');
  const update = supersededBy(predecessor, id, step);
  return update ? answer([update]) : refuse('invalid_input');
}

/**
 * Returns the updates that supersede the rivals of an approved record: records with the same
 * predecessor that also waited for approval.
 */
function outrunRecords(
  store: LibraryStore,
  { id, clientId, sourcePlanId, predecessorRecordId }: LivePlanRecord,
  step: RecordStep,
): Answer<readonly LifecycleUpdate[]> {
  const updates: LifecycleUpdate[] = [];
  const rivals = store.listPlanRecords({ clientId, sourcePlanId, predecessorRecordId });
  for (const rival of rivals) {
    if (rival.id === id) continue;
    if (rival.kind === 'corrupted') return refuse('corrupted');
    const { lifecycle } = rival;
    if (lifecycle.status !== 'pending-approval') continue;
    const next = nextPlanRecordLifecycle(
      lifecycle,
      { kind: 'superseded-by-competitor', ...step, winningRecordId: id },
      { status: 'superseded-by-competitor' },
    );
    if (!next) return refuse('invalid_input');
    updates.push({ id: rival.id, expectedRevision: lifecycle.revision, next });
  }
  return answer(updates);
}
