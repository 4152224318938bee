import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type AdvisorIdentity,
  parseAdvisorIdentity,
} from '#archive-parser/records/firm/advisorIdentity.ts';
import { parseLibraryPlanRecordBackupEntry } from '#archive-parser/records/planRecords/planRecordBackupEntry.ts';
import {
  appendPlanRecordHistory,
  isSideBranchFork,
  isUnresolvedForkQuarantine,
  occupiesApprovedLineage,
} from '#archive-parser/records/planRecords/planRecordLineage.ts';
import type {
  PlanRecordImportCounts,
  PlanRecordLifecycle,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { recordsAreSourceEquivalent } from '../library/database/sourceEquivalence.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { SealedWriteTooLargeError } from '../sealedDatabase/corruptRecord.ts';

type Counted = keyof PlanRecordImportCounts;

/**
 * Imports the plan records of a backup, but only those of clients that were restored with it.
 * Existing records never change. Must not run inside a transaction: a record whose predecessor is
 * missing can only be stored with foreign keys turned off, which SQLite does not allow there.
 */
export function importPlanRecords(
  store: LibraryStore,
  actor: AdvisorIdentity | null,
  entries: readonly unknown[],
  restoredClientIds: ReadonlySet<string>,
): Answer<PlanRecordImportCounts> {
  const importer = parseAdvisorIdentity(actor);
  if (!importer) return refuse('invalid_input');
  const atIso = store.now().toISOString();
  const records = entries
    .map(parseLibraryPlanRecordBackupEntry)
    .filter((record) => record !== null)
    .filter(({ clientId }) => restoredClientIds.has(clientId));
  const counts: Record<Counted, number> = {
    inserted: 0,
    duplicates: 0,
    lifecycleDivergent: 0,
    conflicts: 0,
    invalid: entries.length - records.length,
    quarantined: 0,
    corruptHeads: 0,
  };
  for (const record of orderImportedEntries(records)) {
    for (const counted of importPlanRecord(store, record, importer, atIso)) counts[counted] += 1;
  }
  return answer(counts);
}

/**
 * Puts predecessors first, and otherwise keeps the order. If several records have the same id, only
 * the last one is kept.
 */
function orderImportedEntries(records: readonly StoredPlanRecord[]): StoredPlanRecord[] {
  const waiting = new Map(records.map((record) => [record.id, record]));
  const ordered: StoredPlanRecord[] = [];
  const place = (id: string | null) => {
    const record = id === null ? undefined : waiting.get(id);
    if (!record) return;
    waiting.delete(record.id);
    place(record.predecessorRecordId);
    ordered.push(record);
  };
  for (const { id } of records) place(id);
  return ordered;
}

/** Imports one record. Returns all counts that it adds to. */
function importPlanRecord(
  store: LibraryStore,
  record: StoredPlanRecord,
  actor: AdvisorIdentity,
  atIso: string,
): readonly Counted[] {
  const local = store.loadPlanRecord(record.id);
  if (local.ok) return [comparedWith(local.value, record)];
  if (local.reason !== 'not_found') return ['conflicts'];

  const fork = wouldForkLocalApproved(store, record);
  const lifecycle = markImported(record.lifecycle, actor, atIso, fork?.competingId);
  const inserted = lifecycle ? insertRecord(store, { ...record, lifecycle }) : 'invalid';
  if (inserted !== 'inserted' || !fork) return [inserted];
  return ['inserted', 'quarantined', ...(fork.corruptHead ? (['corruptHeads'] as const) : [])];
}

function comparedWith(local: StoredPlanRecord, record: StoredPlanRecord): Counted {
  const isSameContent =
    local.lifecycle.payloadSha256 === record.lifecycle.payloadSha256 &&
    !(local.kind === 'purged' && record.kind === 'live');
  if (!isSameContent) return 'conflicts';
  const isSame = recordsAreSourceEquivalent('plan-records', local, record);
  return isSame ? 'duplicates' : 'lifecycleDivergent';
}

interface Fork {
  readonly competingId: string;
  /** Whether the competing record is unreadable. */
  readonly corruptHead: boolean;
}

/**
 * Returns the approved record with which the imported one would compete, because a plan has only
 * one. An unreadable record of the plan counts as approved, because it may be.
 */
function wouldForkLocalApproved(
  store: LibraryStore,
  { id, clientId, sourcePlanId, lifecycle }: StoredPlanRecord,
): Fork | undefined {
  if (lifecycle.status !== 'approved' || isKeptAside(lifecycle)) return undefined;
  const lineage = store.listPlanRecords({ clientId, sourcePlanId });
  const unreadable = lineage.find(({ kind }) => kind === 'corrupted');
  if (unreadable) return { competingId: unreadable.id, corruptHead: true };
  const head = lineage.find(
    (record) => record.kind !== 'corrupted' && occupiesApprovedLineage(record.lifecycle),
  );
  return head && head.id !== id ? { competingId: head.id, corruptHead: false } : undefined;
}

/**
 * Whether an adviser has already decided to keep the record aside. A restore must not ask about it
 * again.
 */
function isKeptAside(lifecycle: PlanRecordLifecycle): boolean {
  return isSideBranchFork(lifecycle) && !isUnresolvedForkQuarantine(lifecycle);
}

/**
 * Marks a record as unverified, because it comes from outside this library. If `competingId` is
 * given, also sets the record aside, or returns null if its history is full.
 */
function markImported(
  lifecycle: PlanRecordLifecycle,
  actor: AdvisorIdentity,
  atIso: string,
  competingId: string | undefined,
): PlanRecordLifecycle | null {
  const imported = { ...lifecycle, trust: 'imported-unverified' } as const;
  if (competingId === undefined) return imported;
  const history = appendPlanRecordHistory(lifecycle, {
    kind: 'fork-quarantined',
    actor,
    atIso,
    competingApprovedRecordId: competingId,
  });
  return history && { ...imported, history };
}

function insertRecord(
  store: LibraryStore,
  record: StoredPlanRecord,
): 'inserted' | 'conflicts' | 'invalid' {
  try {
    const inserted =
      record.kind === 'live'
        ? store.insertPlanRecord(record.body, record.lifecycle)
        : store.insertPurgedPlanRecord(record.tombstone, record.lifecycle);
    if (inserted.ok) return 'inserted';
    return inserted.reason === 'conflict' ? 'conflicts' : 'invalid';
  } catch (error) {
    // One record that is too large must not keep the others out.
    if (error instanceof SealedWriteTooLargeError) return 'invalid';
    throw error;
  }
}
