import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { OffboardingReceipt } from '#window-bridge/library/offboardingApi.ts';
import { unfinishedReceipt } from './finalReceipt.ts';
import { replaceFirmFiles } from './firmKeyRotation.ts';
import { reconcileDeletionPhase } from './libraryDeletion.ts';
import {
  incompleteReceipt,
  persistDeletionReceipt,
  readOffboardingRecoveryNotice,
  recoverDeferredOffboarding,
} from './offboardingReceipt.ts';
import { holdLibrary, type OffboardingServices } from './offboardingServices.ts';

/**
 * Continues an interrupted removal of a firm's files. Has to run before the library is opened, and
 * returns whether it may be opened.
 */
export async function recoverFirmKeyRotationBeforeLibraryOpen(
  services: OffboardingServices,
): Promise<boolean> {
  const { journalFile, library } = services;
  if (!journalFile.hasActiveOffboardingSaga()) return true;
  try {
    const journal = journalFile.read();
    if (!journal) return false;
    if (journal.scope.kind === 'firm') await replaceFirmFiles(services, journal);
    return true;
  } catch (error) {
    library.log('offboarding-recovery-failed', error);
    return false;
  }
}

/**
 * Finishes an interrupted deletion, or gives it up if no records were deleted yet. Does nothing if
 * the library could not be opened, or if the journal cannot be read.
 */
export async function recoverOffboardingOnStartup(services: OffboardingServices): Promise<void> {
  const { journalFile, library } = services;
  if (library.store && journalFile.read()) await retryPendingOffboardingCleanup(services);
}

/**
 * Finishes a deletion that was interrupted or failed in part, or gives it up if no records were
 * deleted yet. People may have gone on working in the library in the meantime.
 */
export async function retryPendingOffboardingCleanup(
  services: OffboardingServices,
): Promise<OffboardingReceipt> {
  const { library, journalFile, files } = services;
  return holdLibrary(library, async () => {
    const { store } = library;
    const journal = store && journalFile.read();
    if (!store || !journal) throw new CompleteExportError('offboarding_retry_required');
    const phase = reconcileDeletionPhase(journal, store);
    if (phase !== 'intent') {
      // Loaded only when needed. Otherwise every start would have to wait for this module, and few
      // have a deletion to finish.
      const { finalizeDeletion } = await import('./finalizeDeletion.ts');
      return finalizeDeletion(services, { ...journal, phase });
    }

    const receipt = incompleteReceipt(journal);
    persistDeletionReceipt(files, library.userDataFolder, receipt);
    journalFile.remove();
    return receipt;
  });
}

/** Returns the receipt of the last deletion, for the page. Waits for a deletion in progress. */
export function lastOffboardingReceipt({
  journalFile,
  files,
  library,
}: OffboardingServices): Promise<OffboardingReceipt | null> {
  return library.keyCustody.exclusive(async () => {
    const stored = readOffboardingRecoveryNotice(files, library.userDataFolder);
    if (!journalFile.hasActiveOffboardingSaga()) return stored;
    const journal = journalFile.read();
    if (!journal) return recoverDeferredOffboarding();
    const isStored = journal.phase === 'cleanup-pending' && stored?.exportId === journal.exportId;
    return isStored && library.store ? stored : unfinishedReceipt(library.store, journal);
  });
}
