import { isPlainRecord, type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { householdMapActionBodyFromRecord } from '../records/householdMaps/householdMapActionRules.ts';
import { householdMapAnnotationBodyFromRecord } from '../records/householdMaps/householdMapAnnotationRules.ts';
import { isHouseholdMapStencilList } from '../records/householdMaps/stencilRules.ts';
import { householdMapStencilRunBodyFromRecord } from '../records/householdMaps/stencilRunRules.ts';
import { intakeSessionFromArchive } from '../records/intake/storedIntakeSession.ts';
import { migrationBatchFromArchive } from '../records/intake/storedMigrationBatch.ts';
import { validateMeetingDecisionBackupEntry } from '../records/meetings/meetingDecisionSelection.ts';
import {
  annualReviewFromArchive,
  reviewQueueItemFromArchive,
  scanEntryFromArchive,
  scanFromArchive,
} from '../records/monitoring/archivedMonitoring.ts';
import { sanitizeAuditRecord, sanitizeFirmUnlock } from '../records/planRecords/auditLogRules.ts';
import {
  parsePlanRecordBody,
  parsePlanRecordLifecycle,
  parsePlanRecordTombstone,
} from '../records/planRecords/planRecordParsers.ts';
import {
  type PlanRecordContent,
  planRecordPlace,
  planRecordRowBindingOk,
} from '../records/planRecords/planRecordPlace.ts';
import { validateBaselineBackupEntry } from '../records/plans/baselineDocuments.ts';
import { readPlanText } from '../records/plans/planText.ts';
import { isRecordId, isRowId } from '../records/recordKinds.ts';
import { validateCpaMemoBackupEntry } from '../records/taxRecords/cpaMemoRules.ts';
import { validateRolloverReviewBackupEntry } from '../records/taxRecords/rolloverReviewRules.ts';
import { validateTaxChecklistBackupEntry } from '../records/taxRecords/taxChecklistImport.ts';

/** Describes how an archive holds one store of the library. */
export interface ArchiveStore<Id extends string = string> {
  readonly path: string;
  /**
   * The content of the file: one record per line (`lines`), a JSON list of records (`list`), one
   * record or none (`single`), or the package of plan records (`package`).
   */
  readonly kind: 'lines' | 'list' | 'single' | 'package';
  readonly policy: 'insert' | 'merge' | 'replace-setting' | 'evidence-only';
  /** The group in which the preview of a restore lists this store. */
  readonly group:
    | 'plans'
    | 'client-workflow'
    | 'practice-monitoring'
    | 'firm-templates-settings'
    | 'ws3-records'
    | 'advisor-evidence';
  /**
   * Whether an import may accept this record. Every record that a library can contain must pass,
   * otherwise the library could not be backed up.
   */
  isRecord(record: JsonRecord): boolean;
  references?(record: JsonRecord): readonly Reference<Id>[];
  readonly hasDistinctIds?: true;
  /** A second id, by which records of other stores refer to this record. */
  alias?(record: JsonRecord): string;
}

export interface Reference<Id extends string = StoreId> {
  readonly to: Id;
  readonly id: string;
  /**
   * Whether the archive must contain the record that is referred to, because an empty library would
   * otherwise refuse the referring record.
   */
  readonly needed?: boolean;
  /**
   * If the record that is referred to conflicts with one in the library, the referring record
   * counts as a conflict, too.
   */
  readonly holds?: boolean;
}

/**
 * The stores in the order in which an archive holds them. Each comes after those that its
 * `references` name.
 */
export const ARCHIVE_STORES = archiveStores({
  clients: {
    path: 'library/clients.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'plans',
    isRecord: ({ id, name }) => isRowId(id) && typeof name === 'string' && name.trim() !== '',
  },
  plans: {
    path: 'library/plans.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'plans',
    isRecord: ({ id, clientId, json }) => isRowId(id) && isRowId(clientId) && isPlanText(json),
    references: ownedByClient,
    alias: ({ id, clientId }) => planOfClient(id, clientId),
  },
  'plan-history': {
    path: 'library/plan-history.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'plans',
    isRecord: ({ id, planId, savedAtIso, json }) =>
      isRowId(id) && isRowId(planId) && typeof savedAtIso === 'string' && isPlanText(json),
    references: ownedByPlan,
  },
  'plan-baselines': {
    path: 'library/plan-baselines.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'plans',
    isRecord: (record) => validateBaselineBackupEntry(record) !== null,
    references: ownedByClient,
  },
  'meeting-decisions': {
    path: 'library/meeting-decisions.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => validateMeetingDecisionBackupEntry(record) !== null,
    references: (record) => [
      ...ownedByClient(record),
      { to: 'plan-baselines', id: stringField(record, 'baselineId'), needed: true },
    ],
  },
  'intake-sessions': {
    path: 'library/intake-sessions.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => intakeSessionFromArchive(record) !== null,
    references: ownedByClient,
  },
  'migration-batches': {
    path: 'library/migration-batches.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => migrationBatchFromArchive(record) !== null,
    references: ({ entries }) =>
      recordsIn(entries).map((entry) => ({
        to: 'intake-sessions',
        id: stringField(entry, 'sessionId'),
        holds: true,
      })),
  },
  'tax-checklists': {
    path: 'library/tax-checklists.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => validateTaxChecklistBackupEntry(record) !== null,
    references: (record) => [
      ...ownedByClient(record),
      // The plan of a superseded checklist may be missing, because the checklist stays when its
      // plan is deleted.
      { to: 'plans', id: stringField(record, 'planId'), needed: record['superseded'] !== true },
    ],
  },
  'cpa-memos': {
    path: 'library/cpa-memos.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => validateCpaMemoBackupEntry(record) !== null,
    references: (record) => {
      const needed = record['status'] === 'draft';
      return [
        ...ownedByClient(record),
        { to: 'plans', id: stringField(record, 'planId'), needed },
        { to: 'tax-checklists', id: stringField(record, 'checklistId'), needed },
      ];
    },
  },
  'rollover-reviews': {
    path: 'library/rollover-reviews.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => validateRolloverReviewBackupEntry(record) !== null,
    references: ownedByClient,
  },
  'scan-sessions': {
    path: 'monitoring/scan-sessions.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'practice-monitoring',
    isRecord: (record) => isRowId(record['id']) && scanFromArchive(record) !== null,
    references: ({ selection }) =>
      textsIn(selection).map((id) => ({ to: 'clients', id, holds: true })),
  },
  'scan-entries': {
    path: 'monitoring/scan-entries.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'practice-monitoring',
    isRecord: (record) =>
      isRowId(record['id']) &&
      isRowId(record['sessionId']) &&
      isRowId(record['clientId']) &&
      scanEntryFromArchive(record) !== null,
    references: (record) => [
      ...ownedByClient(record),
      ownedBy('scan-sessions', 'sessionId', record),
    ],
    alias: scannedHousehold,
  },
  'review-queue-items': {
    path: 'monitoring/review-queue-items.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'practice-monitoring',
    isRecord: (record) => reviewQueueItemFromArchive(record) !== null,
    references: (record) => [
      ...ownedByClient(record),
      ownedBy('scan-sessions', 'sessionId', record),
      { to: 'scan-entries', id: scannedHousehold(record), needed: true, holds: true },
    ],
  },
  'annual-reviews': {
    path: 'monitoring/annual-reviews.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'practice-monitoring',
    isRecord: (record) => annualReviewFromArchive(record) !== null,
    references: ownedByClient,
  },
  'household-map-annotations': {
    path: 'library/household-map-annotations.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => householdMapAnnotationBodyFromRecord(record) !== null,
    references: ownedByClient,
  },
  'household-map-actions': {
    path: 'library/household-map-actions.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => householdMapActionBodyFromRecord(record) !== null,
    references: ownedByClient,
  },
  'household-map-stencil-runs': {
    path: 'library/household-map-stencil-runs.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'client-workflow',
    isRecord: (record) => householdMapStencilRunBodyFromRecord(record) !== null,
    references: ownedByClient,
  },
  'firm-profile': {
    path: 'firm/profile.json',
    kind: 'single',
    policy: 'replace-setting',
    group: 'firm-templates-settings',
    isRecord: isPlainRecord,
  },
  'firm-intake-templates': {
    path: 'firm/intake-templates.json',
    kind: 'list',
    policy: 'merge',
    group: 'firm-templates-settings',
    isRecord: ({ id }) => isRecordId(id),
  },
  'firm-annual-review-templates': {
    path: 'firm/annual-review-templates.json',
    kind: 'list',
    policy: 'merge',
    group: 'firm-templates-settings',
    isRecord: ({ id }) => isRecordId(id),
  },
  'household-map-stencils': {
    path: 'firm/household-map-stencils.json',
    kind: 'list',
    policy: 'merge',
    group: 'firm-templates-settings',
    isRecord: (record) => isHouseholdMapStencilList([record]),
    hasDistinctIds: true,
  },
  'packet-configs': {
    path: 'firm/packet-configs.jsonl',
    kind: 'lines',
    policy: 'merge',
    group: 'firm-templates-settings',
    isRecord: ({ planId, config }) => isRowId(planId) && config !== undefined,
    references: ownedByPlan,
  },
  'backup-settings': {
    path: 'settings/backup-settings.json',
    kind: 'single',
    policy: 'replace-setting',
    group: 'firm-templates-settings',
    isRecord: isPlainRecord,
  },
  'record-governance-settings': {
    path: 'records/governance-settings.json',
    kind: 'single',
    policy: 'merge',
    group: 'firm-templates-settings',
    isRecord: isPlainRecord,
  },
  'plan-records': {
    path: 'records/plan-records.json',
    kind: 'package',
    policy: 'insert',
    group: 'ws3-records',
    isRecord: isPlanRecord,
    references(record) {
      const content = (record['body'] ?? record['tombstone']) as PlanRecordContent;
      const { clientId, sourcePlanId } = planRecordPlace(content);
      return [
        { to: 'clients', id: clientId, needed: true, holds: true },
        // A plan record is evidence, so it stays when its plan is deleted. If another client has a
        // plan with the same id by now, the record does not depend on that one.
        { to: 'plans', id: planOfClient(sourcePlanId, clientId), holds: true },
      ];
    },
  },
  'advisor-audit-ledger': {
    path: 'advisor/audit-ledger.jsonl',
    kind: 'lines',
    policy: 'insert',
    group: 'advisor-evidence',
    isRecord: (record) =>
      isRowId(record['id']) &&
      stringField(record, 'occurredAtIso') !== '' &&
      sanitizeAuditRecord(record) !== null,
  },
  'firm-unlock-evidence': {
    path: 'advisor/unlock-evidence.json',
    kind: 'single',
    policy: 'evidence-only',
    group: 'advisor-evidence',
    isRecord: (record) => sanitizeFirmUnlock(record) !== null,
  },
});

export type StoreId = keyof typeof ARCHIVE_STORES;
export const STORE_IDS = Object.keys(ARCHIVE_STORES) as StoreId[];

/** Makes the compiler check that `references` only name existing stores. */
function archiveStores<Id extends string>(
  stores: Record<Id, ArchiveStore<NoInfer<Id>>>,
): { readonly [Store in Id]: ArchiveStore<Id> } {
  return stores;
}

/** The id of a record in its store. Empty for records without one, such as settings. */
export function recordIdOf(record: unknown): string {
  if (!isPlainRecord(record)) return '';
  const ids = ['id', 'reviewId', 'planId'].map((name) => stringField(record, name));
  return ids.find((id) => id !== '') ?? planRecordId(record);
}

/** The id of a plan record is only in its documents. */
function planRecordId({ lifecycle }: JsonRecord): string {
  return isPlainRecord(lifecycle) ? stringField(lifecycle, 'recordId') : '';
}

/** Whether the documents of a plan record are valid and belong together. */
function isPlanRecord({ body, tombstone, lifecycle }: JsonRecord): boolean {
  const content =
    body === undefined ? parsePlanRecordTombstone(tombstone) : parsePlanRecordBody(body);
  const history = parsePlanRecordLifecycle(lifecycle);
  if (!content.ok || !history.ok) return false;
  const place = planRecordPlace(content.value);
  return (
    place.predecessorRecordId !== place.recordId &&
    planRecordRowBindingOk(place, history.value, content.value)
  );
}

function isPlanText(json: unknown): boolean {
  return typeof json === 'string' && readPlanText(json) !== null;
}

function ownedBy<Id extends string>(to: Id, member: string, record: JsonRecord): Reference<Id> {
  return { to, id: stringField(record, member), needed: true, holds: true };
}

function ownedByClient(record: JsonRecord) {
  return [ownedBy('clients', 'clientId', record)];
}

function ownedByPlan(record: JsonRecord) {
  return [ownedBy('plans', 'planId', record)];
}

/** Identifies a plan together with its client. */
function planOfClient(planId: unknown, clientId: unknown): string {
  return JSON.stringify([planId, clientId]);
}

/**
 * Identifies a scan entry by its scan and client, because a scan has one entry for each household.
 */
function scannedHousehold(record: JsonRecord): string {
  return JSON.stringify([record['sessionId'], record['clientId']]);
}

function textsIn(list: unknown): string[] {
  return Array.isArray(list) ? list.filter((item) => typeof item === 'string') : [];
}

function recordsIn(list: unknown): JsonRecord[] {
  return Array.isArray(list) ? list.filter(isPlainRecord) : [];
}
