import type { SQLOutputValue, StatementSync } from 'node:sqlite';

/**
 * The fixed keys of the library's table `meta`. The other keys there consist of a prefix, such as
 * `PACKET_CONFIG_META_PREFIX`, and a plan's id. Existing keys must never change.
 */
export const LIBRARY_META_KEYS = {
  schemaVersion: 'schema_version',
  keyCheck: 'key_check',
  createdAt: 'created_at',
  /** How many rows the last upgrade could not decrypt. The key is missing if there were none. */
  migrationSkippedRows: 'migration_skipped_rows',
  reviewQueueBackfillV13: 'review_queue_backfill_v13',
  writeGeneration: 'write_generation',
  firmProfile: 'firm_profile',
  backupSettings: 'backup_settings',
  firmIntakeTemplates: 'firm_intake_templates',
  firmAnnualReviewTemplates: 'firm_annual_review_templates',
  householdMapStencils: 'firm_household_map_stencils',
  recordGovernanceSettings: 'record_governance_settings',
} as const;

/** Followed by a plan's id, this is the key of the settings for its client packet. */
export const PACKET_CONFIG_META_PREFIX = 'packet:';
/**
 * Followed by a plan's id, this is the key of its draft: its last edited text, if that is no valid
 * plan yet.
 */
export const PLAN_DRAFT_META_PREFIX = 'draft:';
/** Followed by a plan's id, this is the key of its last calculated success rate. */
export const PLAN_RATE_META_PREFIX = 'rate:';
/**
 * Followed by a plan's id, this is the key of its balance history: which balances were replaced
 * from brokers' files, and which accounts somebody chose for the names in these files.
 */
export const BALANCE_HISTORY_META_PREFIX = 'balances:';

/** The keys whose values are not encrypted. All others are. */
export const PLAINTEXT_META_KEYS: readonly string[] = [
  LIBRARY_META_KEYS.schemaVersion,
  LIBRARY_META_KEYS.createdAt,
  LIBRARY_META_KEYS.migrationSkippedRows,
  LIBRARY_META_KEYS.reviewQueueBackfillV13,
  LIBRARY_META_KEYS.writeGeneration,
];

interface Statements {
  stmt(sql: string): StatementSync;
}

/** Undefined if there is no such row. */
export function metaValue({ stmt }: Statements, key: string): SQLOutputValue | undefined {
  return stmt('SELECT value FROM meta WHERE key = ?').get(key)?.['value'];
}

/** Returns the keys that begin with `prefix`, in order. */
export function metaKeysWith({ stmt }: Statements, prefix: string): string[] {
  return stmt('SELECT key FROM meta WHERE substr(key, 1, ?) = ? ORDER BY key')
    .all(prefix.length, prefix)
    .map(({ key }) => key as string);
}

export function setMeta({ stmt }: Statements, key: string, value: string | Uint8Array): void {
  stmt('INSERT OR REPLACE INTO meta (key, value) VALUES (?, ?)').run(key, value);
}

export function deleteMeta({ stmt }: Statements, key: string): void {
  stmt('DELETE FROM meta WHERE key = ?').run(key);
}
