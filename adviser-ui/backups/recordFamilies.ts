import type { Answer, ImportCounts } from '#archive-parser/records/answers.ts';
import type { LibraryIntegrityReport } from '#archive-parser/records/plans/libraryIntegrity.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { LibraryBackupIncompleteError } from './backupErrors.ts';

/** A family of records that a backup carries whole or not at all. */
export interface RecordFamily {
  /** What the restore calls one of them. */
  readonly one: string;
  /** And one that it could not take. */
  readonly invalidOne: string;
  /** Begins "… never silently omitted": "decision history is". */
  readonly all: string;
  /** Where the scan of the library names them. */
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

/** By their member in the file, and in the order of their restore: later ones refer to earlier ones. */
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

/** What a backup has of these families. None is written empty. */
export type RecordsInBackup = { readonly [Family in RecordFamilyName]?: readonly unknown[] };

/** A record that cannot be read stops the backup: it would be missing without a word. */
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

/** Null where a record would be missing. A call that fails loses nothing where there is nothing. */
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
