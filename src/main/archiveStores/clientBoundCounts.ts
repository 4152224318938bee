import type { StoreId } from '#archive-parser/archive/stores.ts';
import {
  LIBRARY_TABLES,
  type LibraryRow,
  type LibraryTable,
} from '../library/database/librarySchema.ts';
import { rowOf } from '../library/database/recordTable.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { scanRows } from '../library/records/monitoring/scanRows.ts';
import { orNull } from '../sealedDatabase/corruptRecord.ts';
import {
  LIBRARY_META_KEYS,
  metaKeysWith,
  metaValue,
  PACKET_CONFIG_META_PREFIX,
} from '../sealedDatabase/libraryMeta.ts';

/** The stores with the firm's own data. Every other store of the library holds data of clients. */
type FirmStoreId =
  | 'firm-profile'
  | 'firm-intake-templates'
  | 'firm-annual-review-templates'
  | 'household-map-stencils'
  | 'backup-settings'
  | 'record-governance-settings';
type LedgerStoreId = 'advisor-audit-ledger' | 'firm-unlock-evidence';
type ClientStoreId = Exclude<StoreId, FirmStoreId | LedgerStoreId>;

/**
 * Counts the records of a client in each store that holds data of clients, without the drafts of
 * plans. An unreadable migration batch counts for every client, and so does an unreadable scan
 * without entries.
 */
export function countClientBoundByStore(library: LibraryStore, clientId: string) {
  const count = (sql: string, ...values: string[]) =>
    library.row<{ count: number }>(`SELECT count(*) AS count FROM ${sql}`, ...values)?.count ?? 0;
  const rowsOf = (table: LibraryTable) => count(`${table} WHERE client_id = ?`, clientId);
  const plans = 'SELECT id FROM plans WHERE client_id = ?';
  return {
    clients: count('clients WHERE id = ?', clientId),
    plans: rowsOf('plans'),
    'plan-history': count(`plan_history WHERE plan_id IN (${plans})`, clientId),
    'plan-baselines': rowsOf('plan_baselines'),
    'meeting-decisions': rowsOf('meeting_decisions'),
    'intake-sessions': rowsOf('intake_sessions'),
    'migration-batches': library.countMigrationBatchesOf(clientId),
    'tax-checklists': rowsOf('tax_checklists'),
    'cpa-memos': rowsOf('cpa_memos'),
    'rollover-reviews': rowsOf('rollover_reviews'),
    'scan-sessions': scansOf(library, clientId),
    'scan-entries': rowsOf('scan_entries'),
    'review-queue-items': rowsOf('review_queue_items'),
    'annual-reviews': rowsOf('annual_reviews'),
    'household-map-annotations': rowsOf('household_map_annotations'),
    'household-map-actions': rowsOf('household_map_actions'),
    'household-map-stencil-runs': rowsOf('household_map_stencil_runs'),
    'plan-records': rowsOf('plan_records'),
    'plan-record-tombstones': count(
      'plan_records WHERE client_id = ? AND tombstone IS NOT NULL',
      clientId,
    ),
    'packet-configs': count(
      `meta WHERE key IN (SELECT ? || id FROM (${plans}))`,
      PACKET_CONFIG_META_PREFIX,
      clientId,
    ),
  } satisfies Record<ClientStoreId | 'plan-record-tombstones', number>;
}

/**
 * Counts the scans that have an entry of the client, and the unreadable scans without entries,
 * because they may name the client.
 */
function scansOf(library: LibraryStore, clientId: string): number {
  const scans = scanRows(library);
  return library.rows<{ id: string }>('SELECT id FROM scan_sessions').filter(({ id }) => {
    if (scans.hasScanEntryRow(id, clientId)) return true;
    const row = rowOf(library, 'scan_sessions', id) as LibraryRow<'scan_sessions'>;
    const isReadable = orNull(() => scans.openScanHeaderBody(row)) !== null;
    return !isReadable && !library.row('SELECT 1 FROM scan_entries WHERE session_id = ?', id);
  }).length;
}

const FIRM_BUSINESS_META_KEYS = [
  LIBRARY_META_KEYS.firmProfile,
  LIBRARY_META_KEYS.firmIntakeTemplates,
  LIBRARY_META_KEYS.firmAnnualReviewTemplates,
  LIBRARY_META_KEYS.householdMapStencils,
  LIBRARY_META_KEYS.backupSettings,
  LIBRARY_META_KEYS.recordGovernanceSettings,
];

/**
 * Lists the stores with the firm's own data, and the packet settings of plans. `present` is true if
 * a store still holds anything; unreadable lists count as empty.
 */
export function listFirmLevelRemaining(library: LibraryStore) {
  const isFilled = (listed: { ok: boolean; value?: readonly unknown[] }) =>
    Boolean(listed.value?.length);
  const isSet = (key: string) => metaValue(library, key) !== undefined;
  const present = {
    'firm-profile': library.getFirmProfile() !== null,
    'firm-intake-templates': isFilled(library.getFirmIntakeTemplates()),
    'firm-annual-review-templates': isFilled(library.listFirmAnnualReviewTemplates()),
    'household-map-stencils': isFilled(library.listHouseholdMapStencils()),
    'backup-settings': isSet(LIBRARY_META_KEYS.backupSettings),
    'record-governance-settings': isSet(LIBRARY_META_KEYS.recordGovernanceSettings),
    'packet-configs': hasPacketConfigs(library),
  } satisfies Record<FirmStoreId | 'packet-configs', boolean>;
  return Object.entries(present).map(([storeId, isPresent]) => ({ storeId, present: isPresent }));
}

/** Whether nobody has put anything into the library yet, or all of it is gone. */
export function isLibraryBusinessEmpty(library: LibraryStore): boolean {
  return (
    Object.keys(LIBRARY_TABLES).every((table) => !library.row(`SELECT 1 FROM ${table} LIMIT 1`)) &&
    !hasPacketConfigs(library) &&
    FIRM_BUSINESS_META_KEYS.every((key) => metaValue(library, key) === undefined)
  );
}

function hasPacketConfigs(library: LibraryStore): boolean {
  return metaKeysWith(library, PACKET_CONFIG_META_PREFIX).length > 0;
}
