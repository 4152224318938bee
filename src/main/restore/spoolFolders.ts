import { lstatSync, mkdirSync, readdirSync, rmdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { ArchiveAdmission } from '#archive-parser/archive/parserProtocol.ts';
import { archiveAdmissionSpoolPath, isSpoolName } from '#archive-parser/archive/spoolMetadata.ts';

export function restoreSpoolRoot(userDataFolder: string): string {
  return join(userDataFolder, 'restore-spools');
}

/** Makes the folder in which spools lie, for the owner only. A link in its place is refused. */
export function ensureArchiveAdmissionSpoolRoot(spoolRoot: string): void {
  try {
    mkdirSync(spoolRoot, { mode: 0o700 });
  } catch {
    // Mostly it is there already.
  }
  if (!isRealDirectory(spoolRoot)) throw new CompleteExportError('resource_limit');
}

/** Removes an archive's spool, once whoever admitted it needs its records no more. */
export function discardArchiveAdmission(
  spoolRoot: string,
  { capabilityId }: Pick<ArchiveAdmission, 'capabilityId'>,
): void {
  removeAdmissionSpool(archiveAdmissionSpoolPath(spoolRoot, capabilityId));
}

/** Removes what a program that ended too early has left. Nobody may be using a spool meanwhile. */
export function cleanupArchiveAdmissionSpoolRoot(spoolRoot: string): void {
  if (!isRealDirectory(spoolRoot)) return;
  try {
    for (const name of readdirSync(spoolRoot)) {
      if (isSpoolName(name)) removeAdmissionSpool(join(spoolRoot, name));
    }
    rmdirSync(spoolRoot);
  } catch {
    // Something else lies there.
  }
}

/** What cannot be removed now is left to the next start. */
function removeAdmissionSpool(path: string): void {
  if (!isRealDirectory(path)) return;
  try {
    rmSync(path, { recursive: true });
  } catch {}
}

function isRealDirectory(path: string): boolean {
  try {
    return lstatSync(path).isDirectory();
  } catch {
    return false;
  }
}
