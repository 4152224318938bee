import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { ActivationJournal, JournaledFile } from './activationJournal.ts';
import { readActivationJournal } from './activationJournal.ts';
import type { RestoreFileAccess } from './restoreFiles.ts';

/** After `blocked`, nobody may open, write or clean up the library until the next start. */
export type ActivationOutcome = 'rolled-back' | 'completed' | 'blocked';

export interface ActivationServices {
  readonly files: RestoreFileAccess;
  readonly journalPath: string;
  /**
   * Throws unless the live files belong together and can be opened. Throws
   * `activation_recovery_blocked` if that cannot be found out now. Must not write.
   */
  readonly checkLiveFiles: () => Promise<void>;
}

/**
 * Ends an activation that was interrupted. Afterwards the live library is the restored one or the
 * previous one, unless the result is `blocked`. Never throws.
 */
export async function recoverActivationJournal(
  services: ActivationServices,
): Promise<ActivationOutcome | 'absent'> {
  const { files, journalPath } = services;
  try {
    if (!files.exists(journalPath)) return 'absent';
    const journal = readActivationJournal(files, journalPath);
    if (!journal) return 'blocked';
    const journaled = filesOf(journal);
    if (journaled.every((file) => isUnmoved(file, files)))
      return discardStagedFiles(journal, services);
    const isAmbiguous = journaled.some(({ live, staging, previous }) =>
      [live, staging, previous].every(files.exists),
    );
    return isAmbiguous ? 'blocked' : await carryOutActivation(journal, services);
  } catch {
    return 'blocked';
  }
}

/**
 * Puts the staged files in place of the live ones, and puts the previous files back if the staged
 * ones turn out to be damaged. Can be repeated after an interruption at any point.
 */
export async function carryOutActivation(
  journal: ActivationJournal,
  services: ActivationServices,
): Promise<ActivationOutcome> {
  const { files } = services;
  const journaled = filesOf(journal);
  for (const file of journaled) putInPlace(file, files);
  if (await isSound(journal, services)) {
    // The journal goes last: until then, the next start knows which files are left over.
    for (const { previous } of journaled) files.remove(previous);
    removeFinishedJournal(services);
    return 'completed';
  }
  if (!canGoBack(journal, files)) return 'blocked';
  for (const file of journaled) putBack(file, files);
  return discardStagedFiles(journal, services);
}

function filesOf({ library, audit, key }: ActivationJournal): readonly JournaledFile[] {
  return key ? [library, audit, key] : [library, audit];
}

function isUnmoved(
  { live, staging, previous, hadLive }: JournaledFile,
  { exists }: RestoreFileAccess,
): boolean {
  // If there was no live file, a staged one is not required: a library may have no ledger.
  const isStaged = exists(staging) || hadLive === false;
  return isStaged && !exists(previous) && exists(live) === (hadLive !== false);
}

function putInPlace({ live, staging, previous }: JournaledFile, files: RestoreFileAccess): void {
  if (!files.exists(staging)) return;
  if (files.exists(live)) files.rename(live, previous);
  files.rename(staging, live);
}

async function isSound(
  journal: ActivationJournal,
  { files, checkLiveFiles }: ActivationServices,
): Promise<boolean> {
  if (filesOf(journal).some(({ live, hadLive }) => hadLive !== false && !files.exists(live))) {
    return false;
  }
  try {
    await checkLiveFiles();
    return true;
  } catch (error) {
    if (error instanceof CompleteExportError && error.code === 'activation_recovery_blocked') {
      throw error;
    }
    return false;
  }
}

/**
 * Ignores an error if the journal is gone all the same. Should it come back after a power failure,
 * there is nothing left to move.
 */
function removeFinishedJournal({ files, journalPath }: ActivationServices): void {
  try {
    files.remove(journalPath);
  } catch (error) {
    if (files.exists(journalPath)) throw error;
  }
}

function canGoBack(journal: ActivationJournal, { exists }: RestoreFileAccess): boolean {
  const journaled = filesOf(journal);
  return (
    journaled.every(({ previous, hadLive }) => hadLive === false || exists(previous)) ||
    journaled.every(({ previous, hadLive }) => hadLive === undefined && !exists(previous))
  );
}

function putBack(
  { live, staging, previous, hadLive }: JournaledFile,
  files: RestoreFileAccess,
): void {
  if (hadLive !== false && !files.exists(previous)) return;
  if (files.exists(live)) files.rename(live, staging);
  if (hadLive !== false) files.rename(previous, live);
}

/**
 * Deletes the journal before the staged files. If only some of those were deleted and the journal
 * still existed, the next start would continue the activation.
 */
function discardStagedFiles(
  journal: ActivationJournal,
  { files, journalPath }: ActivationServices,
) {
  files.remove(journalPath);
  try {
    for (const { staging } of filesOf(journal)) files.remove(staging);
  } catch {
    // The next start deletes the remaining files.
  }
  return 'rolled-back' as const;
}
