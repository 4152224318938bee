import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as z from 'zod';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import { parseJson } from '#archive-parser/records/recordKinds.ts';
import { replaceFileDurableSync } from '../files/durableFile.ts';
import type { CompleteExportReceipt } from './exportLibrary.ts';

export const BACKUP_STATE_FILENAME = 'backup-state.json';

const generation = z.int().min(0);
const text = z.string().nullable().catch(null);

/** Each field on its own: a damaged one costs no other. */
const backupState = z.object({
  /** What the last good export holds. */
  lastBackedUp: z.object({ library: generation, audit: generation }).nullable().catch(null),
  /** Of the archive that was last read back, whoever made it. */
  lastVerifiedAtUtc: text,
  lastDestinationKind: z.enum(['app-data', 'custom']).catch('app-data'),
  fallbackUsed: z.boolean().catch(false),
  lastVerificationStatus: z.enum(['verified', 'failed', 'never']).catch('never'),
  lastWarningCode: z
    .enum(['retention_cleanup_failed', 'retention_candidate_unverified'])
    .nullable()
    .catch(null),
  lastExportId: text,
  /** Of the last good export. A check of some other archive changes none of these. */
  lastExportAtUtc: text,
  /** How much of what an archive can hold that export takes, from 0 to 1. */
  lastFilledShare: z.number().nullable().catch(null),
  /** Null as long as no export has failed since the last good one. */
  lastExportFailure: z
    .object({ code: z.string(), storeId: text, recordId: text })
    .nullable()
    .catch(null),
});

/** How the backups of this machine's library stand. */
export type CompleteBackupState = Readonly<z.output<typeof backupState>>;

/** A file that is missing or damaged tells of no backup, so the next one is made. */
export function loadBackupState(userDataFolder: string): CompleteBackupState {
  return parseCompleteBackupState(parseJson(textOf(join(userDataFolder, BACKUP_STATE_FILENAME))));
}

export function updateBackupState(
  userDataFolder: string,
  changes: Partial<CompleteBackupState>,
): void {
  const state = { ...loadBackupState(userDataFolder), ...changes };
  replaceFileDurableSync(join(userDataFolder, BACKUP_STATE_FILENAME), `${JSON.stringify(state)}\n`);
}

/** What every good export changes, whoever asked for it. */
export function stateAfterExport({
  generation,
  createdAtUtc,
  exportId,
  filledShare,
}: CompleteExportReceipt) {
  return {
    lastBackedUp: generation,
    lastVerifiedAtUtc: createdAtUtc,
    lastVerificationStatus: 'verified',
    lastExportId: exportId,
    lastExportAtUtc: createdAtUtc,
    lastFilledShare: filledShare,
    lastExportFailure: null,
  } satisfies Partial<CompleteBackupState>;
}

export function exportFailureOf(error: unknown) {
  if (!(error instanceof CompleteExportError)) {
    return { code: 'storage_error', storeId: null, recordId: null };
  }
  const { code, storeId, detail } = error;
  const recordId = detail?.['recordId'];
  return {
    code,
    storeId: storeId ?? null,
    recordId: typeof recordId === 'string' ? recordId : null,
  } satisfies CompleteBackupState['lastExportFailure'];
}

function parseCompleteBackupState(raw: unknown): CompleteBackupState {
  return backupState.safeParse(raw).data ?? backupState.parse({});
}

function textOf(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}
