import type { Answer, ImportCounts } from '#archive-parser/records/answers.ts';
import type { LibraryIntegrityReport } from '#archive-parser/records/plans/libraryIntegrity.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { LibraryBackupIncompleteError } from './backupErrors.ts';

/**
 * A family of records that a backup contains completely: if one of them cannot be read, no backup
 * is written.
 */
export interface RecordFamily {
  /** The name of one record, for example "tax checklist". */
  readonly one: string;
  /** The name of one record that was refused as invalid, for example "tax checklist record". */
  readonly invalidOne: string;
  /**
   * The name of all records with its verb, for example "decision history is". The text goes on with
   * "never silently omitted".
   */
  readonly all: string;
  /** The member of `LibraryIntegrityReport` that lists these records. */
  readonly scanned: 'decisions' | 'taxChecklists' | 'cpaMemos' | 'rolloverReviews';
  list(): Promise<Answer<readonly Listed[]>>;
  export(): Promise<Answer<readonly { readonly id: string }[]>>;
  import(
    entries: readonly unknown[],
    restoredClientIds: readonly string[],
  ): Promise<Answer<ImportCounts>>;
}

interface Listed {
  readonly id: string;
  readonly corrupted?: boolean;
}

/**
 * Keyed by the names that the records have in the backup file. They are restored in this order,
 * because memos and rollover reviews refer to tax checklists.
 */
export const RECORD_FAMILIES = {
  meetingDecisions: {
    one: 'meeting decision',
    invalidOne: 'meeting decision record',
    all: 'decision history is',
    scanned: 'decisions',
    list: () => clientLibrary().listMeetingDecisions(),
    export: () => clientLibrary().exportMeetingDecisions(),
    import: (...records) => clientLibrary().importMeetingDecisions(...records),
  },
  taxChecklists: {
    one: 'tax checklist',
    invalidOne: 'tax checklist record',
    all: 'tax checklists are',
    scanned: 'taxChecklists',
    list: () => clientLibrary().listTaxChecklists(),
    export: () => clientLibrary().exportTaxChecklists(),
    import: (...records) => clientLibrary().importTaxChecklists(...records),
  },
  cpaMemos: {
    one: 'CPA discussion memo',
    invalidOne: 'CPA discussion memo',
    all: 'CPA discussion memos are',
    scanned: 'cpaMemos',
    list: () => clientLibrary().listCpaMemos(),
    export: () => clientLibrary().exportCpaMemos(),
    import: (...records) => clientLibrary().importCpaMemos(...records),
  },
  rolloverReviews: {
    one: 'annual rollover review',
    invalidOne: 'annual rollover review',
    all: 'annual rollover reviews are',
    scanned: 'rolloverReviews',
    list: () => clientLibrary().listRolloverReviews(),
    export: () => clientLibrary().exportRolloverReviews(),
    import: (...records) => clientLibrary().importRolloverReviews(...records),
  },
} satisfies Record<string, RecordFamily>;

export type RecordFamilyName = keyof typeof RECORD_FAMILIES;

/** The records of `RECORD_FAMILIES` in a backup. Empty families are left out. */
export type RecordsInBackup = { readonly [Family in RecordFamilyName]?: readonly unknown[] };

/** Throws if a record cannot be read, because the backup would silently lack it. */
export async function readRecordFamilies(): Promise<RecordsInBackup> {
  const records: Record<string, readonly unknown[]> = {};
  for (const [member, family] of Object.entries<RecordFamily>(RECORD_FAMILIES)) {
    const [listed, exported] = await Promise.all([family.list(), family.export()]);
    const whole = await wholeFamily(listed, exported, (scan) => scan[family.scanned].length > 0);
    if (!whole) throw new LibraryBackupIncompleteError(family);
    if (whole.length > 0) records[member] = whole;
  }
  return records;
}

/**
 * Returns the exported records, or null if one is missing. If a call failed, a scan of the library
 * tells whether there are any records that could be missing.
 */
export async function wholeFamily<Entry extends { readonly id: string }>(
  listed: Answer<readonly Listed[]>,
  exported: Answer<readonly Entry[]>,
  hasRecords: (scan: LibraryIntegrityReport) => boolean,
): Promise<readonly Entry[] | null> {
  if (listed.ok && exported.ok)
    return isWhole(listed.value, exported.value) ? exported.value : null;
  return hasRecords(await clientLibrary().scanIntegrity()) ? null : [];
}

export function isWhole(
  listed: readonly Listed[],
  exported: readonly { readonly id: string }[],
): boolean {
  const ids = new Set(exported.map(({ id }) => id));
  return (
    ids.size === exported.length &&
    new Set(listed.map(({ id }) => id)).size === exported.length &&
    listed.length === exported.length &&
    listed.every(({ id, corrupted }) => !corrupted && ids.has(id))
  );
}
