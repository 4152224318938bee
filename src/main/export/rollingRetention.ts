import { lstatSync, readdirSync, readFileSync, unlinkSync } from 'node:fs';
import { join } from 'node:path';
import { verifyCompleteExportPath } from '#archive-parser/archive/archiveVerification.ts';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { clampRetention } from '#archive-parser/records/firm/backupSettingsRules.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { MAX_PLAN_FILE_CHARS } from '../planFiles/planFileArgument.ts';
import { type NamedBackup, parseBackupName } from './backupNames.ts';
import { surplusBackups } from './surplusBackups.ts';

export interface RetentionOutcome {
  readonly ok: boolean;
  readonly code: 'retention_cleanup_failed' | 'retention_candidate_unverified' | null;
  readonly pruned: number;
  /** Backups that do not read back. They stay, and count for nothing. */
  readonly unverified: number;
}

/** Whether a backup read back, by what changes with its content. Keep it from one pass to the next. */
export type BackupVerdicts = Map<string, boolean>;

/**
 * Keeps the newest backups of a folder, archives and library backups together. Nothing goes unless an
 * archive is there that reads back. It reads every archive in full once, so give it a thread.
 */
export function pruneRollingBackups(
  folder: string,
  keep: number,
  newName: string,
  verdicts: BackupVerdicts,
  remove: (path: string) => void = unlinkSync,
): RetentionOutcome {
  let pruned = 0;
  let unverified = 0;
  const outcome = (code: RetentionOutcome['code']) => ({
    ok: code === null,
    code,
    pruned,
    unverified,
  });
  try {
    const found = readdirSync(folder).flatMap((name) => parseBackupName(name) ?? []);
    // The new one was read back a moment ago.
    verdicts.set(stateOf(join(folder, newName)), true);
    const counted = found.filter((backup) => readsBack(folder, backup, verdicts));
    unverified = found.length - counted.length;
    if (counted.some(({ kind }) => kind === 'rolling-complete')) {
      for (const { name } of surplusBackups(counted, clampRetention(keep), newName)) {
        remove(join(folder, name));
        pruned += 1;
      }
    }
  } catch {
    return outcome('retention_cleanup_failed');
  }
  return outcome(unverified > 0 ? 'retention_candidate_unverified' : null);
}

function readsBack(folder: string, { name, kind }: NamedBackup, verdicts: BackupVerdicts): boolean {
  const path = join(folder, name);
  try {
    const state = stateOf(path);
    const verdict =
      verdicts.get(state) ??
      (kind === 'rolling-complete' ? isWholeArchive(path) : isLibraryBackup(path));
    verdicts.set(state, verdict);
    return verdict;
  } catch {
    // A disk that could not be read may be there again next time.
    return false;
  }
}

function stateOf(path: string): string {
  const { dev, ino, size, ctimeNs } = lstatSync(path, { bigint: true });
  return [dev, ino, size, ctimeNs].join(' ');
}

function isWholeArchive(path: string): boolean {
  try {
    verifyCompleteExportPath(path);
    return true;
  } catch (error) {
    if (error instanceof CompleteExportError) return false;
    throw error;
  }
}

function isLibraryBackup(path: string): boolean {
  if (lstatSync(path).size > MAX_PLAN_FILE_CHARS) return false;
  const backup = parseJson(readFileSync(path, 'utf8'));
  return isPlainRecord(backup) && Array.isArray(backup['plans']);
}
