import type { LoadedBaseline } from '#archive-parser/records/baselineRules.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { LibraryBackupIncompleteBaselineError } from './backupErrors.ts';

/** The families of records that a backup carries beside clients and plans. None is written empty. */
export interface BackupFamilies {
  readonly baselines?: readonly LoadedBaseline[];
}

/** Reads each family whole. A record that cannot be read stops the backup: it would be missing without a word. */
export async function readBackupFamilies(): Promise<BackupFamilies> {
  const library = clientLibrary();
  const [listed, baselines] = await Promise.all([
    library.listBaselines(),
    library.exportBaselines(),
  ]);
  if (!isWhole(listed, baselines)) throw new LibraryBackupIncompleteBaselineError();
  return baselines.length > 0 ? { baselines } : {};
}

interface Listed {
  readonly id: string;
  readonly corrupted?: boolean;
}

function isWhole(listed: readonly Listed[], exported: readonly { readonly id: string }[]): boolean {
  const ids = new Set(exported.map(({ id }) => id));
  return (
    ids.size === exported.length &&
    new Set(listed.map(({ id }) => id)).size === exported.length &&
    listed.length === exported.length &&
    listed.every(({ id, corrupted }) => !corrupted && ids.has(id))
  );
}
