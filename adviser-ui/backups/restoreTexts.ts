import type { LibraryRestore, LibraryRestoreRefusal } from './restoreLibraryBackup.ts';

/** Says what the library has taken from a backup. */
export function libraryRestoredText(restore: LibraryRestore, fileName: string): string {
  const { clients, plans, versions, baselines, baselineImportError } = restore;
  return [
    `Restored ${clients} client(s) and ${plans} plan(s)`,
    versions > 0 && ` with ${versions} saved version(s)`,
    baselines.inserted > 0 && ` and ${baselines.inserted} locked baseline(s)`,
    baselineImportError && `; baseline restore was refused (${baselineImportError})`,
    missingPlansText(restore),
    ` from ${fileName}.`,
  ]
    .filter(Boolean)
    .join('');
}

/** The same for a file that the program was opened with. */
export function openedFileImportedText(restore: LibraryRestore, fileName: string): string {
  const { clients, plans, baselines, baselineImportError } = restore;
  return [
    `Imported ${plans} plan(s)`,
    clients > 0 && ` and ${clients} client(s)`,
    baselines.inserted > 0 && ` with ${baselines.inserted} locked baseline(s)`,
    baselines.conflicts > 0 && `; ${baselines.conflicts} baseline conflict(s) skipped`,
    baselineImportError && `; baseline restore was refused (${baselineImportError})`,
    missingPlansText(restore),
    ` from ${fileName}.`,
  ]
    .filter(Boolean)
    .join('');
}

function missingPlansText({ missingPlans }: LibraryRestore): string | false {
  return missingPlans > 0 && `; ${missingPlans} plan(s) could not be read or stored`;
}

export function libraryRestoreFailureText(reason: LibraryRestoreRefusal): string {
  return FAILURES[reason];
}

const FAILURES: Readonly<Record<LibraryRestoreRefusal, string>> = {
  complete_backup_use_settings:
    'This is a complete backup. This version can restore only library backups, which end in “.json”.',
  records_evidence_omitted:
    'Nothing was restored: this backup holds approved records that this version cannot keep.',
  too_large: 'Nothing was restored: the file is larger than any backup.',
  not_json: 'Nothing was restored: the file is not a backup, or it was damaged.',
  wrong_kind: 'Nothing was restored: the file is not a backup of Corvanta Kestrix.',
  unsupported_version:
    'Nothing was restored: a newer version saved this backup. Update the program, then try again.',
  no_valid_plans: 'Nothing was restored: there is no readable plan in this backup.',
};
