/*
 * Settles what happens to an imported approved record that was quarantined because of a competing
 * record. The decision is checked against the record's current revision and its latest fork entry,
 * then added to its history. Keeping it aside changes that record alone. Letting it supersede also
 * updates the competitor, and both changes go to the store in one call within the transaction.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type AdvisorIdentity,
  parseAdvisorIdentity,
} from '#archive-parser/records/firm/advisorIdentity.ts';
import {
  latestForkHistory,
  nextPlanRecordLifecycle,
  occupiesApprovedLineage,
} from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type { StoredPlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { isRevision } from '#archive-parser/records/recordKinds.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LifecycleUpdate } from '../library/records/planRecords.ts';
import { type RecordStep, supersededBy } from './planRecordLifecycle.ts';

export interface ForkDecision {
  /**
   * The revision on which the decision was based. If the record has moved on since, the answer is
   * 'revision_conflict'.
   */
  readonly expectedRevision: number;
  /** Whether the imported record takes the place of the local one, or stays beside it for good. */
  readonly resolution: 'supersede' | 'keep-quarantined';
}

/**
 * Decides on an imported approved record that was set aside, because its plan already had an
 * approved or an unreadable one.
 */
export function resolveImportedPlanRecordFork(
  store: LibraryStore,
  actor: AdvisorIdentity | null,
  id: string,
  { expectedRevision, resolution }: ForkDecision,
): Answer<StoredPlanRecord> {
  const adviser = parseAdvisorIdentity(actor);
  if (!adviser || !isRevision(expectedRevision)) return refuse('invalid_input');
  return store.transact(() => {
    const loaded = store.loadPlanRecord(id);
    if (!loaded.ok) return loaded;
    const { kind, lifecycle } = loaded.value;
    if (kind === 'purged') return refuse('invalid_state');
    if (lifecycle.revision !== expectedRevision) return refuse('revision_conflict');
    const fork = latestForkHistory(lifecycle);
    // A fork can be decided once. Afterwards its latest entry is 'fork-resolved', so a second
    // attempt is refused even with the right revision.
    if (lifecycle.trust !== 'imported-unverified' || fork?.kind !== 'fork-quarantined') {
      return refuse('invalid_state');
    }

    const { competingApprovedRecordId } = fork;
    const step = { actor: adviser, atIso: store.now().toISOString() };
    const entry = {
      kind: 'fork-resolved',
      ...step,
      resolution,
      competingApprovedRecordId,
    } as const;
    // No new status is passed: the record was approved already and stays so, while its revision
    // rises, for example from 3 to 4.
    const next = nextPlanRecordLifecycle(lifecycle, entry);
    if (!next) return refuse('invalid_input');
    // The competitor is not loaded on this path, so the decision works even if that record is
    // unreadable.
    if (resolution === 'keep-quarantined') {
      return store.updatePlanRecordLifecycle(id, expectedRevision, next);
    }
    const head = supersededHead(store, competingApprovedRecordId, loaded.value, step);
    if (!head.ok) return head;
    // The imported record goes first because the first updated record is the one returned.
    const updated = store.updatePlanRecordLifecycles([{ id, expectedRevision, next }, head.value]);
    return updated.ok ? answer(updated.value[0] as StoredPlanRecord) : updated;
  });
}

/** Returns the update that supersedes the present approved record of the plan. */
function supersededHead(
  store: LibraryStore,
  headId: string,
  successor: StoredPlanRecord,
  step: RecordStep,
): Answer<LifecycleUpdate> {
  const head = store.loadPlanRecord(headId);
  if (!head.ok) return head;
  const { kind, clientId, sourcePlanId, lifecycle } = head.value;
  // The id was noted when the record was set aside, and the competitor may have been superseded or
  // purged since. Then there is nothing left to replace, and the answer is 'conflict'.
  const isApprovedOne =
    kind === 'live' &&
    occupiesApprovedLineage(lifecycle) &&
    clientId === successor.clientId &&
    sourcePlanId === successor.sourcePlanId;
  if (!isApprovedOne) return refuse('conflict');
  const update = supersededBy(head.value, successor.id, step);
  return update ? answer(update) : refuse('invalid_input');
}
