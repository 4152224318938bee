/*
 * Finds plan records whose retention period has run out and swaps their contents for tombstones,
 * which keep digests, dates and how each record ended. The preview works out the eligible records
 * from the stored settings and the store's clock. A purge runs that same preview again, so the ids
 * it is given count only if they are still eligible at that moment. The settings revision ties the
 * two calls together: it comes out of the preview and must come back unchanged.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  competitorTransition,
  terminalTransitionAtIso,
  withdrawnTransition,
} from '#archive-parser/records/planRecords/planRecordLineage.ts';
import { planRecordPlace } from '#archive-parser/records/planRecords/planRecordPlace.ts';
import type {
  ListedPlanRecord,
  LivePlanRecord,
  PlanRecordTombstone,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type {
  PlanRecordRetentionPreview,
  RecordRetentionSetting,
  RetentionCandidate,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { PlanRecordPurge } from '../library/records/planRecords.ts';

/**
 * The revision is the `settingsRevision` of the preview that the choice of ids was based on.
 */
export interface RetentionRun {
  readonly expectedSettingsRevision: number;
  readonly recordIds: readonly string[];
}

export function previewPlanRecordRetention(
  store: LibraryStore,
): Answer<PlanRecordRetentionPreview> {
  const settings = store.getRecordGovernanceSettings();
  if (!settings.ok) return settings;
  // A firm without stored settings gets revision 0 and keep-forever, so nothing of it is eligible.
  const { revision: settingsRevision, retention } = settings.value ?? UNSET;
  const now = store.now();
  // Compares ids by code unit, so the order does not depend on the machine's language.
  const eligible = store
    .listPlanRecords()
    .map((record) => retentionCandidate(record, retention, now))
    .filter((candidate) => candidate !== null)
    .sort((a, b) => (a.id < b.id ? -1 : 1));
  return answer({ settingsRevision, retention, eligible });
}

const UNSET = { revision: 0, retention: { supersededContent: 'keep-forever' } } as const;

/**
 * Replaces the contents of these records by tombstones, for good. If this is not possible for one
 * of them, none is changed.
 */
export function applyPlanRecordRetention(
  store: LibraryStore,
  { expectedSettingsRevision, recordIds }: RetentionRun,
): Answer<{ readonly purgedIds: readonly string[] }> {
  const preview = previewPlanRecordRetention(store);
  if (!preview.ok) return preview;
  const { settingsRevision, eligible } = preview.value;
  // The period may have changed since the caller saw its preview. The run then stops before it
  // loads a record.
  if (settingsRevision !== expectedSettingsRevision) return refuse('revision_conflict');
  const purgedAtIso = store.now().toISOString();
  const purges: PlanRecordPurge[] = [];
  for (const id of recordIds) {
    // An id that is unknown, still within its period or already purged is missing from the list,
    // and all three get the same refusal.
    const candidate = eligible.find((other) => other.id === id);
    if (!candidate) return refuse('invalid_state');
    const record = store.loadPlanRecord(id);
    if (!record.ok) return record;
    const tombstone =
      record.value.kind === 'live'
        ? tombstoneFromLiveRecord(record.value, purgedAtIso, settingsRevision)
        : null;
    if (!tombstone) return refuse('invalid_state');
    purges.push({ id, expectedRevision: candidate.expectedRevision, tombstone });
  }
  // The only write of the run. Each refusal above returns before it, so a bad id late in the list
  // leaves the earlier records as they were.
  const written = store.writePlanRecordTombstones(purges);
  return written.ok ? answer({ purgedIds: recordIds }) : written;
}

/** Returns a candidate if the record's content may be removed now, otherwise null. */
function retentionCandidate(
  record: ListedPlanRecord,
  retention: RecordRetentionSetting,
  now: Date,
): RetentionCandidate | null {
  if (record.kind !== 'live' || retention.supersededContent === 'keep-forever') return null;
  const terminalAtIso = terminalTransitionAtIso(record);
  if (terminalAtIso === undefined) return null;
  const keptUntil = new Date(terminalAtIso);
  // Counts calendar years in UTC: 2026-03-01T12:00Z plus 7 gives 2033-03-01T12:00Z. From 29
  // February, a target year without that day rolls over to 1 March.
  keptUntil.setUTCFullYear(keptUntil.getUTCFullYear() + retention.years);
  // At the exact end of the period the record is already eligible.
  if (now < keptUntil) return null;
  const { id, clientId, sourcePlanId, lifecycle } = record;
  const { status, revision: expectedRevision } = lifecycle;
  return { id, clientId, sourcePlanId, status, expectedRevision, terminalAtIso };
}

/** Null if the lifecycle does not show how the record ended. */
function tombstoneFromLiveRecord(
  { body, lifecycle }: LivePlanRecord,
  purgedAtIso: string,
  retentionSettingsRevision: number,
): PlanRecordTombstone | null {
  const { plan, results, disclosure, versions, capturedAtIso } = body.payload;
  const remains = {
    formatVersion: 1,
    ...planRecordPlace(body),
    payloadSha256: body.payloadSha256,
    planDocumentSha256: plan.documentSha256,
    reportModelSha256: results.sha256,
    disclosureVersion: disclosure.version,
    versions,
    capturedAtIso,
    purgedAtIso,
    retentionSettingsRevision,
  } as const;
  const { status, approval, supersession } = lifecycle;
  // The status alone is not enough, because the tombstone stores the dates of both the approval
  // and the supersession.
  if (status === 'superseded' && approval && supersession) {
    const { supersededByRecordId: successorRecordId, supersededAtIso } = supersession;
    const { approvedAtIso } = approval;
    return { ...remains, terminal: status, approvedAtIso, successorRecordId, supersededAtIso };
  }
  const withdrawn = withdrawnTransition(lifecycle);
  if (status === 'withdrawn' && withdrawn) {
    const { actor: withdrawnBy, atIso: withdrawnAtIso } = withdrawn;
    return { ...remains, terminal: status, withdrawnBy, withdrawnAtIso };
  }
  const outrun = competitorTransition(lifecycle);
  if (status === 'superseded-by-competitor' && outrun) {
    const { winningRecordId, atIso: transitionAtIso } = outrun;
    return { ...remains, terminal: status, winningRecordId, transitionAtIso };
  }
  // Reached by a record that has not ended, or whose status lacks its matching transition. The
  // caller turns this into `invalid_state`.
  return null;
}
