import type { BackupSettings } from '#archive-parser/records/firm/backupSettingsRules.ts';
import { onFirstUse } from '#engine/foundation/onFirstUse.ts';
import type { BackupStatus, ExportFailure } from '#window-bridge/library/completeBackupsApi.ts';
import { unreadableRecordText } from './unreadableRecordText.ts';

/** Above this share of the size limit, the user is warned that later backups may not fit. */
export const NEARLY_FULL = 0.8;

export interface BackupState {
  readonly kind: 'plain' | 'warn' | 'bad';
  readonly sentence: string;
}

export const LIBRARY_CLOSED: BackupState = {
  kind: 'warn',
  sentence: 'The library is closed. A backup can be checked here, but not restored.',
};

/** Describes the state of the backups, with the most important sentence first. */
export function backupStates(
  status: BackupStatus,
  { autoBackup }: Pick<BackupSettings, 'autoBackup'>,
  now = new Date(),
): readonly BackupState[] {
  const { lastExportAtUtc, lastExportFailure, lastFilledShare, lastWarningCode } = status;
  const last = lastExportAtUtc && momentText(lastExportAtUtc, now);
  const warnings = [
    status.fallbackUsed &&
      "Your backup folder cannot be written. Backups go to the program's own folder.",
    (lastFilledShare ?? 0) > NEARLY_FULL &&
      `This library fills ${Math.floor(100 * (lastFilledShare ?? 0))}% of what a backup can hold.`,
    lastWarningCode && RETENTION_WARNINGS[lastWarningCode],
    !autoBackup &&
      `Automatic backups are off.${last && !lastExportFailure ? ` Last backup ${last}.` : ''}`,
  ].filter((sentence) => typeof sentence === 'string');
  const states: BackupState[] = warnings.map((sentence) => ({ kind: 'warn', sentence }));
  if (lastExportFailure) {
    const sentence = failureSentence(lastExportFailure, lastExportAtUtc, now);
    return [{ kind: 'bad', sentence }, ...states];
  }
  if (!autoBackup) return states;
  const sentence = last
    ? `Last backup ${last}. It was read back and is complete.`
    : 'No backup yet. The first one is made after your next change.';
  return [...states, { kind: 'plain', sentence }];
}

const RETENTION_WARNINGS: Readonly<Record<NonNullable<BackupStatus['lastWarningCode']>, string>> = {
  retention_cleanup_failed: 'Old backups could not be removed from the folder.',
  retention_candidate_unverified:
    'A file in the backup folder is damaged. It stays there, and does not count as a backup.',
};

function failureSentence(
  { storeId, clientName }: ExportFailure,
  lastExportAtUtc: string | null,
  now: Date,
): string {
  if (storeId === null) {
    return lastExportAtUtc
      ? `The last backup failed. The one of ${momentText(lastExportAtUtc, now)} is still good.`
      : 'The last backup failed, and there is no earlier one.';
  }
  const day = lastExportAtUtc && dayText(new Date(lastExportAtUtc), now);
  return `No backup can be made: ${unreadableRecordText(storeId, clientName, day)}`;
}

const timeOfDay = onFirstUse(() => new Intl.DateTimeFormat(undefined, { timeStyle: 'short' }));
const dayOfThisYear = onFirstUse(
  () => new Intl.DateTimeFormat(undefined, { day: 'numeric', month: 'long' }),
);
const dayOfAnyYear = onFirstUse(() => new Intl.DateTimeFormat(undefined, { dateStyle: 'long' }));

/** For example "today, 14:02" or "12 May, 14:02", in the time zone of this machine. */
export function momentText(iso: string, now = new Date()): string {
  const moment = new Date(iso);
  return `${dayText(moment, now)}, ${timeOfDay().format(moment)}`;
}

/** For example "yesterday, 14:02" or "12 May, 14:02, 226 days ago". */
export function ageText(iso: string, now = new Date()): string {
  const days = Math.floor((now.getTime() - Date.parse(iso)) / 86_400_000);
  return days > 1 ? `${momentText(iso, now)}, ${days} days ago` : momentText(iso, now);
}

function dayText(day: Date, now: Date): string {
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (day.toDateString() === now.toDateString()) return 'today';
  if (day.toDateString() === yesterday.toDateString()) return 'yesterday';
  const isThisYear = day.getFullYear() === now.getFullYear();
  return (isThisYear ? dayOfThisYear : dayOfAnyYear)().format(day);
}

export function formatSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1024 ? `${kilobytes.toFixed(0)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`;
}

interface LastVerification {
  /** The date of the archive that last passed a check. Empty if there is none. */
  readonly lastVerifiedAtLabel: string;
  readonly lastVerificationStatus: BackupStatus['lastVerificationStatus'];
}

/** Shown instead of the list if the folder has no library backups. */
export function backupHistoryEmptyText({
  lastVerifiedAtLabel,
  lastVerificationStatus,
}: LastVerification): string {
  return lastVerifiedAtLabel !== '' && lastVerificationStatus === 'verified'
    ? `No older library-backup JSON files in this folder. The stored complete-export check succeeded for a backup created at ${lastVerifiedAtLabel}. That stored check is not a listing of files here. Use Preview and restore to open a complete backup.`
    : 'No older library-backup JSON files in this folder yet.';
}
