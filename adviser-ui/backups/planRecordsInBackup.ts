import { answer, type RefusalReason } from '#archive-parser/records/answers.ts';
import type {
  PlanRecordImportCounts,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import {
  directoryAndRetentionFromBackup,
  type RecordGovernanceSettings,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { LibraryBackupIncompleteError } from './backupErrors.ts';
import { type ImportRefusal, importInParts } from './importInParts.ts';
import { wholeFamily } from './recordFamilies.ts';

/**
 * The plan records, and the firm's rules for approving and keeping them. Empty parts are left out.
 */
export interface PlanRecordsInBackup {
  readonly planRecords?: readonly StoredPlanRecord[];
  readonly recordGovernanceSettings?: RecordGovernanceSettings;
}

/** The `refusal` may be about the firm's rules for plan records instead of a record. */
export type RestoredPlanRecords = PlanRecordImportCounts & ImportRefusal;

/** Throws if a record or the rules cannot be read, because the backup would silently lack them. */
export async function readPlanRecords(): Promise<PlanRecordsInBackup> {
  const library = clientLibrary();
  const [listed, exported, settings] = await Promise.all([
    library.listPlanRecords(),
    library.exportPlanRecords(),
    library.getRecordGovernanceSettings(),
  ]);
  const inLibrary = listed.ok
    ? answer(listed.value.map(({ id, kind }) => ({ id, corrupted: kind === 'corrupted' })))
    : listed;
  const records = await wholeFamily(
    inLibrary,
    exported,
    (scan) => scan.planRecords.length > 0 || scan.recordGovernanceSettingsPresent,
  );
  if (!records || !settings.ok) {
    throw new LibraryBackupIncompleteError({ one: 'plan record', all: 'plan records are' });
  }
  return {
    ...(records.length > 0 && { planRecords: records }),
    ...(settings.value && { recordGovernanceSettings: settings.value }),
  };
}

/**
 * Whether the plan records and their settings in a file can be restored into this library. True
 * also if there are none. If false, nothing in the file is restored.
 */
export async function canTakePlanRecords(library: unknown): Promise<boolean> {
  if (library === undefined || library === null) return true;
  if (!isPlainRecord(library)) return false;
  const { clients, planRecords, recordGovernanceSettings: settings } = library;
  if (planRecords === undefined && settings === undefined) return true;
  const isSound =
    Array.isArray(clients) &&
    (planRecords === undefined || Array.isArray(planRecords)) &&
    (settings === undefined || directoryAndRetentionFromBackup(settings) !== null);
  return isSound && (await clientLibrary().getRecordGovernanceSettings()).ok;
}

export async function restorePlanRecords(
  {
    planRecords,
    recordGovernanceSettings: settings,
  }: { readonly planRecords?: unknown; readonly recordGovernanceSettings?: unknown },
  restoredClientIds: readonly string[],
): Promise<RestoredPlanRecords> {
  // The file lists the newest records first. A record's predecessor has to be imported before it,
  // because the import checks one against the other.
  const oldestFirst = Array.isArray(planRecords) ? planRecords.toReversed() : [];
  const records = await importInParts(oldestFirst, NONE, (part) =>
    clientLibrary().importPlanRecords(part, restoredClientIds),
  );
  if (settings === undefined) return records;
  const restored = await clientLibrary().restoreRecordGovernanceSettings(settings);
  // A conflict means that the library has settings of its own, which stay.
  const isSettled = restored.ok || restored.reason === 'conflict';
  return isSettled ? records : { ...records, refusal: records.refusal ?? restored.reason };
}

const NONE: PlanRecordImportCounts = {
  inserted: 0,
  duplicates: 0,
  lifecycleDivergent: 0,
  conflicts: 0,
  invalid: 0,
  quarantined: 0,
  corruptHeads: 0,
};

/** Describes what became of the plan records in a backup, in parts of a sentence. */
export function planRecordRestoreTexts(restored: RestoredPlanRecords): (string | false | null)[] {
  const { inserted, quarantined, corruptHeads, duplicates, lifecycleDivergent } = restored;
  const { conflicts, invalid, refusal } = restored;
  return [
    inserted > 0 && ` and ${inserted} plan record(s)`,
    quarantined > 0 && ` (${quarantined} quarantined as imported forks)`,
    corruptHeads > 0 && `; ${corruptHeads} local approved head(s) could not be read`,
    duplicates > 0 && `; ${duplicates} plan record(s) already present`,
    lifecycleDivergent > 0 &&
      `; ${lifecycleDivergent} plan record(s) kept local because the backup lifecycle differed`,
    conflicts > 0 && `; ${conflicts} plan record conflict(s) skipped`,
    invalid > 0 && `; ${invalid} invalid plan record(s) skipped`,
    refusal &&
      `; plan records were not imported after other library data was restored (${remedy(refusal)})`,
  ];
}

/**
 * Turns the refusal `invalid_input` into advice: it means that the adviser is not known yet, as on
 * a new machine. Only a known adviser can import plan records.
 */
function remedy(refusal: RefusalReason): string {
  return refusal === 'invalid_input'
    ? 'enter who you are under Settings, then restore this file again'
    : refusal;
}
