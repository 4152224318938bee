import { jsonDigest } from '../recordDigests.ts';
import { storedPlanRecord } from './planRecordPlace.ts';
import type {
  LivePlanRecord,
  PlanRecordVersions,
  PurgedPlanRecord,
  StoredPlanRecord,
} from './planRecordTypes.ts';

export const PLAN_RECORDS_PACKAGE_KIND = 'corvanta.plan-records';
export const PLAN_RECORDS_PACKAGE_LIMITATIONS = [
  'Local evidence; not WORM storage.',
  'Plaintext after export.',
  'Imported approval metadata is not independently authenticated.',
] as const;

/** A record inside a package. Its ids and times are only in its documents. */
export type PlanRecordPackageRecord =
  Pick<LivePlanRecord, 'body' | 'lifecycle'> | Pick<PurgedPlanRecord, 'tombstone' | 'lifecycle'>;

/**
 * A change to the settings for plan records, with digests of the firm's directory of advisers
 * before and after it. If the directory stayed the same, both are equal.
 */
export interface DirectoryAuditEntry {
  readonly actorAccountId: string;
  readonly beforeDirectorySha256: string | null;
  readonly afterDirectorySha256: string;
  readonly atIso: string;
}

export interface PackageFacts {
  readonly exportId: string;
  readonly generatedAtIso: string;
  readonly exporter: Pick<PlanRecordVersions, 'appVersion' | 'engineVersion' | 'plannerUiVersion'>;
  /** Oldest first. */
  readonly directoryAuditLog: readonly DirectoryAuditEntry[];
}

export type PlanRecordsPackage = ReturnType<typeof planRecordsPackage>;

/**
 * Builds a package of records with the digests that others need to check them. Keeps the order of
 * `stored`.
 */
export function planRecordsPackage(
  stored: readonly StoredPlanRecord[],
  { exportId, generatedAtIso, exporter, directoryAuditLog }: PackageFacts,
) {
  const records = stored.map(storedToPackageRecord);
  const selectedRecordIds = stored.map(({ id }) => id);
  const [clientId = null, ...otherClients] = new Set(stored.map((record) => record.clientId));
  return {
    formatVersion: 1,
    packageKind: PLAN_RECORDS_PACKAGE_KIND,
    exportId,
    generatedAtIso,
    scope: { clientId: otherClients.length > 0 ? null : clientId, selectedRecordIds },
    recordCount: records.length,
    selectedRecordIdsSha256: jsonDigest(selectedRecordIds),
    recordsSha256: jsonDigest(records),
    exporter: {
      appVersion: exporter.appVersion,
      engineVersion: exporter.engineVersion,
      plannerUiVersion: exporter.plannerUiVersion,
    },
    limitations: PLAN_RECORDS_PACKAGE_LIMITATIONS,
    directoryAuditLog,
    records,
  } as const;
}

export function storedToPackageRecord(record: StoredPlanRecord): PlanRecordPackageRecord {
  const { lifecycle } = record;
  return record.kind === 'live'
    ? { body: record.body, lifecycle }
    : { tombstone: record.tombstone, lifecycle };
}

/** Converts a record of a package to the form that backups use. The record is not validated yet. */
export function packageRecordToBackupEntry(record: PlanRecordPackageRecord): StoredPlanRecord {
  if ('body' in record) {
    const { capturedAtIso } = record.body.payload;
    const times = { createdAtIso: capturedAtIso, updatedAtIso: capturedAtIso };
    return storedPlanRecord(record.body, record.lifecycle, times);
  }
  const { capturedAtIso, purgedAtIso } = record.tombstone;
  const times = { createdAtIso: capturedAtIso, updatedAtIso: purgedAtIso };
  return storedPlanRecord(record.tombstone, record.lifecycle, times);
}
