import type { CompleteExportSummary } from '#archive-parser/archive/archiveVerification.ts';
import { admitCompleteArchiveIsolated } from './archiveAdmission.ts';
import { discardArchiveAdmission, restoreSpoolRoot } from './spoolFolders.ts';

/** Checks a whole archive by reading it. Deletes the spool that this creates. */
export async function verifyPickedArchive(
  archivePath: string,
  userDataFolder: string,
): Promise<CompleteExportSummary> {
  const spoolRoot = restoreSpoolRoot(userDataFolder);
  const admission = await admitCompleteArchiveIsolated({ archivePath, spoolRoot });
  discardArchiveAdmission(spoolRoot, admission);
  return admission;
}
