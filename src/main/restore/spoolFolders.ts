import { lstatSync, mkdirSync, readdirSync, rmdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { ArchiveAdmission } from '#archive-parser/archive/parserProtocol.ts';
import { archiveAdmissionSpoolPath, isSpoolName } from '#archive-parser/archive/spoolMetadata.ts';

export function restoreSpoolRoot(userDataFolder: string): string {
  return join(userDataFolder, 'restore-spools');
}

/**
 * Creates the folder for spools, which only its owner can access. Throws if there is a link in its
 * place.
 */
export function ensureArchiveAdmissionSpoolRoot(spoolRoot: string): void {
  try {
    mkdirSync(spoolRoot, { mode: 0o700 });
  } catch {
    // The folder may exist already. Any other failure shows in the check below.
  }
  if (!isRealDirectory(spoolRoot)) throw new CompleteExportError('resource_limit');
}

/** Deletes an archive's spool, once its records are no longer needed. */
export function discardArchiveAdmission(
  spoolRoot: string,
  { capabilityId }: Pick<ArchiveAdmission, 'capabilityId'>,
): void {
  removeAdmissionSpool(archiveAdmissionSpoolPath(spoolRoot, capabilityId));
}

/**
 * Deletes the spools that a program left behind when it ended too early. No spool may be in use.
 */
export function cleanupArchiveAdmissionSpoolRoot(spoolRoot: string): void {
  if (!isRealDirectory(spoolRoot)) return;
  try {
    for (const name of readdirSync(spoolRoot)) {
      if (isSpoolName(name)) removeAdmissionSpool(join(spoolRoot, name));
    }
    rmdirSync(spoolRoot);
  } catch {
    // The folder is not empty, so it stays.
  }
}

/** Deletes a spool. If that fails now, the next start tries again. */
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
