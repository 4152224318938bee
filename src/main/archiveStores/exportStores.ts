import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { StoreId } from '#archive-parser/archive/stores.ts';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import {
  type BackupSettings,
  normalizeBackupSettings,
} from '#archive-parser/records/firm/backupSettingsRules.ts';
import { sanitizeFirmProfile } from '#archive-parser/records/firm/firmProfileRules.ts';
import { sanitizePacketConfig } from '#archive-parser/records/firm/packetConfigRules.ts';
import {
  sanitizeAuditRecord,
  sanitizeFirmUnlock,
} from '#archive-parser/records/planRecords/auditLogRules.ts';
import {
  type PlanRecordPackageRecord,
  packageRecordToBackupEntry,
  storedToPackageRecord,
} from '#archive-parser/records/planRecords/planRecordsPackage.ts';
import { isRowId } from '#archive-parser/records/recordKinds.ts';
import { MAX_BASELINE_SOURCE_PLAN_NAME_CHARS } from '#archive-parser/records/recordLimits.ts';
import { type JsonRecord, stringField } from '#engine/foundation/jsonValues.ts';
import type { AuditLedger } from '../auditLedger/auditLedger.ts';
import type { ImportOutcome } from '../library/database/importRecords.ts';
import { recordsAreSourceEquivalent } from '../library/database/sourceEquivalence.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { importPlanRecords } from '../planRecords/planRecordImport.ts';
import { orNull, SealedRecordError } from '../sealedDatabase/corruptRecord.ts';
import {
  metaKeysWith,
  PACKET_CONFIG_META_PREFIX,
  PLAN_DRAFT_META_PREFIX,
} from '../sealedDatabase/libraryMeta.ts';
import {
  type ExportStore,
  listStore,
  proven,
  readableOnly,
  settingStore,
  tableStore,
} from './exportStore.ts';
import { monitoringStores } from './monitoringStores.ts';

/**
 * All stores of an archive. Add a new family of records here, so that it is exported and restored.
 *
 * `actor` is the adviser who runs the restore. Importing plan records or the rules for them
 * requires it, because their histories name that adviser. Import plan records outside a
 * transaction, as `importPlanRecords` requires.
 */
export function exportStores(
  library: LibraryStore,
  ledger: AuditLedger | null,
  actor: AdvisorIdentity | null = null,
): Record<StoreId, ExportStore> {
  return {
    clients: tableStore(library, 'clients', 'clients', loadClient, library.importClient),
    plans: tableStore(library, 'plans', 'plans', readableOnly(loadPlan), library.importPlan),
    'plan-history': planHistory(library),
    'plan-baselines': tableStore(
      library,
      'plan-baselines',
      'plan_baselines',
      library.loadBaseline,
      library.importBaseline,
    ),
    'meeting-decisions': tableStore(
      library,
      'meeting-decisions',
      'meeting_decisions',
      library.loadMeetingDecision,
      library.importMeetingDecision,
    ),
    'intake-sessions': tableStore(
      library,
      'intake-sessions',
      'intake_sessions',
      library.getIntakeSession,
      library.importIntakeSession,
    ),
    'migration-batches': tableStore(
      library,
      'migration-batches',
      'migration_batches',
      library.getMigrationBatch,
      library.importMigrationBatch,
    ),
    'tax-checklists': tableStore(
      library,
      'tax-checklists',
      'tax_checklists',
      library.loadTaxChecklist,
      (record) => library.importTaxChecklist(record, asRestoredClients(record)),
    ),
    'cpa-memos': tableStore(library, 'cpa-memos', 'cpa_memos', library.loadCpaMemo, (record) =>
      library.importCpaMemo(record, asRestoredClients(record)),
    ),
    'rollover-reviews': tableStore(
      library,
      'rollover-reviews',
      'rollover_reviews',
      library.loadRolloverReview,
      (record) => library.importRolloverReview(record, asRestoredClients(record)),
    ),
    ...monitoringStores(library),
    'household-map-annotations': tableStore(
      library,
      'household-map-annotations',
      'household_map_annotations',
      library.loadHouseholdMapAnnotation,
      library.importHouseholdMapAnnotation,
    ),
    'household-map-actions': tableStore(
      library,
      'household-map-actions',
      'household_map_actions',
      library.loadHouseholdMapAction,
      library.importHouseholdMapAction,
    ),
    'household-map-stencil-runs': tableStore(
      library,
      'household-map-stencil-runs',
      'household_map_stencil_runs',
      library.loadHouseholdMapStencilRun,
      library.importHouseholdMapStencilRun,
    ),
    'firm-profile': settingStore('firm-profile', library.getFirmProfile, {
      clean: sanitizeFirmProfile,
      replace: (record) => replacedBy(library.setFirmProfile(record).ok, 'firm-profile'),
    }),
    'firm-intake-templates': listStore(
      'firm-intake-templates',
      library.getFirmIntakeTemplates,
      library.importFirmIntakeTemplate,
    ),
    'firm-annual-review-templates': listStore(
      'firm-annual-review-templates',
      library.listFirmAnnualReviewTemplates,
      library.importFirmAnnualReviewTemplate,
    ),
    'household-map-stencils': listStore(
      'household-map-stencils',
      library.listHouseholdMapStencils,
      library.importHouseholdMapStencil,
    ),
    'packet-configs': packetConfigs(library),
    'backup-settings': settingStore('backup-settings', library.getBackupSettings, {
      clean: withOwnFolder,
      replace(record) {
        library.setBackupSettings(withOwnFolder(record));
        return 'replaced';
      },
    }),
    'record-governance-settings': settingStore('record-governance-settings', governanceSettings, {
      insert: (record) =>
        library.restoreRecordGovernanceSettingsFromBackup(record, restorer()).ok
          ? 'inserted'
          : 'deliberatelySkipped',
    }),
    'plan-records': tableStore(
      library,
      'plan-records',
      'plan_records',
      loadPlanRecord,
      importPlanRecord,
    ),
    'advisor-audit-ledger': auditEvents(ledger),
    'firm-unlock-evidence': settingStore(
      'firm-unlock-evidence',
      () => ledger?.getUnlockRecord() ?? null,
      { insert: (record) => importUnlock(ledger, record) },
    ),
  };

  function loadClient(id: string) {
    const row = library.getClientRow(id);
    if (!row) return refuse('not_found');
    const client = library.toClient(row);
    return client.corrupted ? refuse('corrupted') : answer(client);
  }

  function loadPlan(id: string) {
    const summary = library.getPlanSummary(id);
    if (!summary) return refuse('not_found');
    const text = library.loadPlan(id);
    if (summary.corrupted || !text.ok) return refuse('corrupted');
    // Shortened, because `json` contains the full name: a very long name would not fit into a
    // record twice.
    const name = summary.name.slice(0, MAX_BASELINE_SOURCE_PLAN_NAME_CHARS);
    return answer({ ...summary, name, json: text.value });
  }

  /**
   * Keeps this library's own backup folder instead of the archive's. Backups are not encrypted, so
   * an archive must not decide where they are written.
   */
  function withOwnFolder(record: JsonRecord): BackupSettings {
    const own = normalizeBackupSettings(orNull(library.getBackupSettings));
    const { destination, customDir } = own;
    return normalizeBackupSettings({ ...record, destination, customDir });
  }

  function governanceSettings() {
    const settings = library.getRecordGovernanceSettings();
    if (settings.ok) return settings.value;
    throw new SealedRecordError('invalid record governance settings');
  }

  function restorer(): AdvisorIdentity {
    if (!actor) throw new CompleteExportError('advisor_required');
    return actor;
  }

  function loadPlanRecord(id: string) {
    const record = library.loadPlanRecord(id);
    return record.ok ? answer(storedToPackageRecord(record.value)) : record;
  }

  function importPlanRecord(record: JsonRecord): ImportOutcome {
    const entry = packageRecordToBackupEntry(record as unknown as PlanRecordPackageRecord);
    const imported = importPlanRecords(library, restorer(), [entry], new Set([entry.clientId]));
    if (!imported.ok) return 'deliberatelySkipped';
    const { quarantined, inserted, duplicates, lifecycleDivergent, conflicts } = imported.value;
    if (quarantined > 0) return 'quarantined';
    if (inserted > 0) return 'inserted';
    if (duplicates + lifecycleDivergent > 0) return 'identical';
    return conflicts > 0 ? 'conflicts' : 'deliberatelySkipped';
  }
}

/**
 * Treats the record's client as restored: a restore imports all clients first, and leaves out the
 * records of clients that conflict with existing ones.
 */
function asRestoredClients(record: JsonRecord): ReadonlySet<string> {
  return new Set([stringField(record, 'clientId')]);
}

function replacedBy(isSet: boolean, storeId: StoreId): ImportOutcome {
  if (!isSet) throw new CompleteExportError('schema_invalid', { storeId });
  return 'replaced';
}

/** The earlier versions of plans, and their drafts: edits that are not a valid plan yet. */
function planHistory(library: LibraryStore): ExportStore {
  const versions = tableStore(
    library,
    'plan-history',
    'plan_history',
    library.loadPlanHistoryEntry,
    library.importPlanVersion,
  );
  // Skips a draft whose key is too long for a record id, because the plan's own id is so long. One
  // such draft would make every export fail.
  const drafts = () => metaKeysWith(library, PLAN_DRAFT_META_PREFIX).filter(isRowId);
  return {
    ...versions,
    count: () => versions.count() + drafts().length,
    ids: () => [...versions.ids(), ...drafts()],
    has: (id) => versions.has(id) || drafts().includes(id),
    settle: library.prunePlanHistories,
  };
}

/** The packet settings of each plan. A record's id is the plan's id. */
function packetConfigs(library: LibraryStore): ExportStore {
  const storeId = 'packet-configs';
  const ids = () =>
    metaKeysWith(library, PACKET_CONFIG_META_PREFIX).map((key) =>
      key.slice(PACKET_CONFIG_META_PREFIX.length),
    );
  const read = (planId: string) => {
    const config = proven(storeId, planId, () => library.getPacketConfig(planId));
    return config && { planId, config };
  };
  return {
    count: () => ids().length,
    ids,
    has: (planId) => read(planId) !== null,
    read,
    insert(record) {
      const planId = stringField(record, 'planId');
      const stored = orNull(() => library.getPacketConfig(planId) ?? 'absent');
      if (stored === 'absent') {
        const { ok } = library.setPacketConfig(planId, record['config']);
        return ok ? 'inserted' : 'deliberatelySkipped';
      }
      const incoming = { planId, config: sanitizePacketConfig(record['config']) };
      const isSame = recordsAreSourceEquivalent(storeId, { planId, config: stored }, incoming);
      return stored !== null && isSame ? 'identical' : 'conflicts';
    },
  };
}

function auditEvents(ledger: AuditLedger | null): ExportStore {
  const storeId = 'advisor-audit-ledger';
  return {
    isAbsent: ledger === null,
    count: () => ledger?.countEntries() ?? 0,
    ids: () => ledger?.entryIds() ?? [],
    has: (id) => ledger?.hasEntryId(id) ?? false,
    read: (id) => proven(storeId, id, () => ledger?.readEntry(id) ?? null) as JsonRecord | null,
    insert(record) {
      const event = sanitizeAuditRecord(record);
      if (!isRowId(event?.id) || !event.occurredAtIso || !ledger) return 'deliberatelySkipped';
      if (ledger.importEntries([event]) > 0) return 'inserted';
      const stored = orNull(() => ledger.readEntry(event.id));
      return recordsAreSourceEquivalent(storeId, stored, record) ? 'identical' : 'conflicts';
    },
  };
}

/**
 * Imports the firm's consent to library access as revoked, because no archive may give AI
 * applications access.
 */
function importUnlock(ledger: AuditLedger | null, record: JsonRecord): ImportOutcome {
  const unlock = sanitizeFirmUnlock(record);
  if (!ledger || !unlock) return 'deliberatelySkipped';
  ledger.setUnlockRecord({ ...unlock, revoked: true });
  return 'inserted';
}
