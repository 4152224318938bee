import { type Answer, answer, type Refusal, refuse } from '#archive-parser/records/answers.ts';
import { validPlanRecordId } from '#archive-parser/records/planRecords/planRecordChecks.ts';
import {
  type DirectoryAuditEntry,
  type PackageFacts,
  type PlanRecordsPackage,
  planRecordsPackage,
} from '#archive-parser/records/planRecords/planRecordsPackage.ts';
import type { StoredPlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { RecordGovernanceSettings } from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import type { Dialogs } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { WrittenFile } from '#window-bridge/writtenFile.ts';
import { chooseFileToSave, writeChosenFile } from '../files/chosenFile.ts';
import type { LibraryStore } from '../library/libraryStore.ts';

interface PackageOptions
  extends Pick<PackageFacts, 'exporter'>,
    Partial<Pick<PackageFacts, 'exportId' | 'generatedAtIso'>> {
  /** If set, an empty `recordIds` results in an empty package. Otherwise it is refused. */
  readonly allowEmpty?: boolean;
}

/**
 * Builds one document from these records. It sorts them, so the order of `recordIds` does not
 * matter.
 */
export function buildPlanRecordsPackage(
  store: Pick<LibraryStore, 'loadPlanRecord' | 'getRecordGovernanceSettings' | 'newId' | 'now'>,
  recordIds: readonly string[],
  options: PackageOptions,
): Answer<PlanRecordsPackage> {
  const isEmpty = recordIds.length === 0 && !options.allowEmpty;
  const isRepeated = new Set(recordIds).size < recordIds.length;
  if (isEmpty || isRepeated || !recordIds.every(validPlanRecordId)) return refuse('invalid_input');
  const records: StoredPlanRecord[] = [];
  for (const id of recordIds.toSorted(EN.compare)) {
    const record = store.loadPlanRecord(id);
    if (!record.ok) return record;
    records.push(record.value);
  }
  const settings = store.getRecordGovernanceSettings();
  if (!settings.ok) return settings;
  const facts = {
    exportId: store.newId(),
    generatedAtIso: store.now().toISOString(),
    directoryAuditLog: directoryAuditLog(settings.value),
    ...options,
  };
  return answer(planRecordsPackage(records, facts));
}

/**
 * Returns the changes to the settings for plan records, with digests of the firm's directory of
 * advisers before and after each. Leaves out changes that were only proposed.
 */
export function directoryAuditLog(
  settings: RecordGovernanceSettings | null,
): DirectoryAuditEntry[] {
  const transitions = (settings?.history ?? []).filter(
    (entry) => entry.kind === 'directory-transition',
  );
  return transitions.map(({ actor, beforeDirectorySha256, afterDirectorySha256, atIso }) => ({
    actorAccountId: actor.accountId,
    beforeDirectorySha256,
    afterDirectorySha256,
    atIso,
  }));
}

/** The order is stored, so it must not follow the machine's language. */
const EN = new Intl.Collator('en');

export function serializePlanRecordsPackage(content: PlanRecordsPackage): string {
  return `${canonicalJson(content)}\n`;
}

/** A package as it stands in its file. */
export interface SavedPlanRecordsPackage {
  readonly content: PlanRecordsPackage;
  readonly text: string;
  readonly fileName: string;
}

/** Lets the user choose a file, and saves these records in it. */
export async function savePlanRecordsPackage(
  store: LibraryStore,
  recordIds: readonly string[],
  options: PackageOptions,
  window: AppWindow,
  dialogs: Dialogs,
  noteSaved: (saved: SavedPlanRecordsPackage) => Promise<void>,
): Promise<WrittenFile | Refusal> {
  const built = buildPlanRecordsPackage(store, recordIds, options);
  if (!built.ok) return built;
  const day = built.value.generatedAtIso.slice(0, 10);
  const name = `corvanta-plan-records-${day}.json`;
  const filters = [{ name: 'JSON', extensions: ['json'] }];
  const path = await chooseFileToSave(window, dialogs, name, filters);
  if (path === null) return refuse('canceled');
  const text = serializePlanRecordsPackage(built.value);
  const written = await writeChosenFile(path, text);
  if (written.ok) await noteSaved({ content: built.value, text, fileName: written.name });
  return written;
}
