import { z } from 'zod';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type { BackupSettings } from '#archive-parser/records/firm/backupSettingsRules.ts';
import { event, request } from '../channelTable.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

/** Where the program's own backups go, how many of them stay, and the library backups there. */
export const backupSettingsChannels = {
  getBackupSettings: libraryRead('desktop:library:get-backup-settings').answers<BackupSettings>(),
  setBackupSettings: libraryWrite(
    'desktop:library:set-backup-settings',
    recordInput<BackupSettings>(),
  ).answers<BackupSettings>(),
  /** Lets the person pick a folder, and keeps it. */
  chooseBackupFolder: libraryWrite(
    'desktop:library:choose-backup-folder',
  ).answers<BackupSettings>(),
  /** Adds a library backup to the folder. It changes nothing in the library, so a restore may go on. */
  writeLibraryBackup: libraryRead(
    'desktop:library:write-library-backup',
    z.string(),
  ).answers<string>(),
  /** The newest first. */
  listLocalBackups: libraryRead('desktop:library:list-local-backups').gives<
    readonly LocalBackupInfo[]
  >(),
  /** The text of one of them, by its token. */
  loadLocalBackup: libraryRead('desktop:library:load-local-backup', z.string()).gives<
    { readonly ok: true; readonly content: string } | Refusal
  >(refuse('not_found')),
};

const manualExport = z.strictObject({ purpose: z.literal('manual').optional() }).nullish();
const applyRestore = z.strictObject({
  previewToken: z.string().min(16).max(128),
  confirmations: z
    .strictObject({
      replaceFirmProfile: z.boolean().optional(),
      replaceBackupSettings: z.boolean().optional(),
      /** Changes nothing: the machine's own rules and those of an archive never mix. */
      mergeRecordGovernance: z.boolean().optional(),
    })
    .optional(),
});

/** Archives of the whole library. Those that a person picks can be checked without an open library. */
export const completeBackupChannels = {
  getBackupStatus: request('desktop:library:get-backup-status').answers<BackupStatus>(),
  /** The program has made a backup by itself, or could not. */
  onBackupStatusChanged: event('desktop:library:backup-status-changed'),
  /** Asks where to write the archive, then writes it and reads it back. */
  createCompleteExport: request('desktop:library:create-complete-export', manualExport).answers<
    ExportReceipt | Refusal
  >(refuse('invalid_input')),
  /** Lets the person pick an archive, and reads all of it. */
  verifyCompleteExport: request('desktop:library:verify-complete-export').answers<
    VerificationReceipt | Refusal
  >(),

  /** Lets the person pick an archive, and tells what a restore of it would do. */
  previewCompleteRestore: request('desktop:library:preview-complete-restore').answers<
    CompleteRestorePreview | Refusal
  >(),
  applyCompleteRestore: request('desktop:library:apply-complete-restore', applyRestore).answers<
    RestoreReceiptAnswer | RestoreFailure | Refusal<'invalid_input' | 'canceled'>
  >(refuse('invalid_input')),
  /** Ends the preview or the restore that runs, which then answers "canceled". */
  cancelCompleteRestore: request('desktop:library:cancel-complete-restore').answers<void>(),
  /** From now on the restore cannot be cancelled. */
  onRestoreActivating: event('desktop:library:restore-activating'),
};

export interface LocalBackupInfo {
  /** By which the window asks for it. */
  readonly token: string;
  readonly name: string;
  readonly savedAtIso: string;
  readonly sizeBytes: number;
}

/** How the backups of this machine's library stand. */
export interface BackupStatus {
  /** Where the next one goes. */
  readonly folder: string;
  /** Whether the chosen folder could not be written, so that the program's own takes its place. */
  readonly fallbackUsed: boolean;
  /** Of the archive that was last read back, whoever made it. */
  readonly lastVerifiedAtUtc: string | null;
  readonly lastVerificationStatus: 'verified' | 'failed' | 'never';
  readonly lastWarningCode: 'retention_cleanup_failed' | 'retention_candidate_unverified' | null;
  /** Of the last good export. */
  readonly lastExportAtUtc: string | null;
  /** How much of what an archive can hold that export takes, from 0 to 1. */
  readonly lastFilledShare: number | null;
  /** Null as long as no export has failed since the last good one. */
  readonly lastExportFailure: ExportFailure | null;
}

export interface ExportFailure {
  readonly code: string;
  /** Of the record that cannot be read, where that is the reason. */
  readonly storeId: string | null;
  /** Whose record that is, where the library still knows it. */
  readonly clientName: string | null;
}

interface ArchiveFigures {
  readonly exportId: string;
  readonly createdAtUtc: string;
  readonly componentCount: number;
  readonly logicalCount: number;
  readonly totalBytes: number;
  readonly manifestSha256: string;
}

export interface ExportReceipt extends ArchiveFigures {
  readonly ok: true;
  readonly purpose: 'manual';
  readonly destinationKind: 'user-selected';
  readonly fallbackUsed: false;
}

export interface VerificationReceipt extends ArchiveFigures {
  readonly ok: true;
  readonly purpose: string;
  readonly destinationKind: 'user-selected';
}

export interface CompleteRestorePreview extends ArchiveFigures {
  readonly ok: true;
  /** Serves one restore. */
  readonly previewToken: string;
  readonly sourceAppVersion: string;
  readonly formatVersion: 1;
  /** Anybody who has the file can read it. */
  readonly plaintext: true;
  readonly stores: readonly PreviewedStore[];
  readonly conflicts: number;
  readonly quarantines: number;
  /** What the archive leaves out on purpose. */
  readonly omissions: readonly {
    readonly storeId: string;
    readonly reasonCode: string;
    readonly detail: string;
  }[];
  readonly compatibility: {
    readonly kestrixImportable: true;
    /** The household edition reads library backups instead. */
    readonly freeImportableContainer: false;
    readonly freeReason?: string;
  };
  readonly replaceable: ReplaceableSettings;
}

export interface PreviewedStore {
  readonly storeId: string;
  readonly group: RestoreGroup;
  readonly sourceCount: number;
  readonly edition: 'kestrix-only';
  readonly outcomes: Readonly<Partial<Record<PreviewOutcome, number>>>;
}

export type RestoreGroup =
  | 'plans'
  | 'client-workflow'
  | 'practice-monitoring'
  | 'firm-templates-settings'
  | 'ws3-records'
  | 'advisor-evidence';

export type PreviewOutcome =
  'insert' | 'identical' | 'conflict' | 'quarantine' | 'skip' | 'replace-setting' | 'evidence-only';

/** What the person may have in place of the library's own. Null where there is nothing else. */
export interface ReplaceableSettings {
  readonly firmName: string | null;
  readonly backupSettings: BackupSettings | null;
}

export interface RestoreReceiptAnswer {
  readonly ok: true;
  readonly exportId: string;
  readonly archiveSha256: string;
  readonly manifestSha256: string;
  readonly archiveCreatedAtUtc: string;
  readonly purpose: 'restore';
  readonly recoveryPointStatement: string;
  readonly startedAtUtc: string;
  readonly completedAtUtc: string;
  readonly activation: 'activated';
  readonly equations: readonly { readonly storeId: string; readonly inserted: number }[];
  readonly decryptTested: number;
  readonly conflicts: number;
  readonly quarantines: number;
  readonly confirmedReplacements: readonly string[];
  /** The restore is done all the same. */
  readonly warningCode?: 'receipt_write_failed';
}

export interface RestoreFailure extends Refusal {
  /** Where the library stands. */
  readonly activation: 'rolled-back' | 'activated' | 'unconfirmed';
  readonly failureReceiptName?: string;
}
