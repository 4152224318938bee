import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { PlanRecordStatus } from '#archive-parser/records/planRecords/planRecordChecks.ts';
import { nextPlanRecordLifecycle } from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type {
  LivePlanRecord,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LifecycleUpdate } from '../library/records/planRecords.ts';

/** Who does something to records, and when. */
export interface RecordStep {
  readonly actor: AdvisorIdentity;
  readonly atIso: string;
}

/** Submits a draft for approval. */
export function submitPlanRecord(
  store: LibraryStore,
  actor: AdvisorIdentity,
  id: string,
  expectedRevision: number,
): Answer<StoredPlanRecord> {
  const record = loadForStep(store, id, expectedRevision, 'draft');
  if (!record.ok) return record;
  const atIso = store.now().toISOString();
  const next = nextPlanRecordLifecycle(
    record.value.lifecycle,
    { kind: 'submitted', actor, atIso },
    { status: 'pending-approval', submitted: { by: actor, atIso } },
  );
  return next
    ? store.updatePlanRecordLifecycle(id, expectedRevision, next)
    : refuse('invalid_input');
}

/** Withdraws a record that waits for approval. Any adviser may do so. */
export function withdrawPlanRecord(
  store: LibraryStore,
  actor: AdvisorIdentity,
  id: string,
  expectedRevision: number,
): Answer<StoredPlanRecord> {
  const record = loadForStep(store, id, expectedRevision, 'pending-approval');
  if (!record.ok) return record;
  const atIso = store.now().toISOString();
  const next = nextPlanRecordLifecycle(
    record.value.lifecycle,
    { kind: 'withdrawn', actor, atIso },
    { status: 'withdrawn' },
  );
  return next
    ? store.updatePlanRecordLifecycle(id, expectedRevision, next)
    : refuse('invalid_input');
}

/**
 * Loads a record for a change of status. Refused unless it still has the expected revision and
 * status.
 */
export function loadForStep(
  store: LibraryStore,
  id: string,
  expectedRevision: number,
  status: PlanRecordStatus,
): Answer<LivePlanRecord> {
  const loaded = store.loadPlanRecord(id);
  if (!loaded.ok) return loaded;
  const record = loaded.value;
  if (record.kind === 'purged') return refuse('invalid_state');
  if (record.lifecycle.revision !== expectedRevision) return refuse('revision_conflict');
  return record.lifecycle.status === status ? answer(record) : refuse('invalid_state');
}

/**
 * Returns the update of an approved record that another one replaces. Null if its history is full.
 */
export function supersededBy(
  { id, lifecycle }: StoredPlanRecord,
  supersededByRecordId: string,
  { actor, atIso }: RecordStep,
): LifecycleUpdate | null {
  const next = nextPlanRecordLifecycle(
    lifecycle,
    { kind: 'superseded', actor, atIso, supersededByRecordId },
    {
      status: 'superseded',
      supersession: { supersededByRecordId, supersededAtIso: atIso, actor },
    },
  );
  return next && { id, expectedRevision: lifecycle.revision, next };
}
