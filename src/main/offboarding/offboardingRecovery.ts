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
 * Before anybody opens the library: goes on removing a firm's files. Answers whether the library may
 * be opened.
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

/** Once the library is open: closes a deletion that was interrupted. Without a library, it stays so. */
export async function recoverOffboardingOnStartup(services: OffboardingServices): Promise<void> {
  const { journalFile, library } = services;
  if (library.store && journalFile.read()) await retryPendingOffboardingCleanup(services);
}

/**
 * Closes a deletion of which something failed. That may be a part of a firm's cleanup, or what was
 * to follow while people already went on working in the library.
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
      // Hardly any start has one to finish, and all would wait for it to be loaded.
      const { finalizeDeletion } = await import('./finalizeDeletion.ts');
      return finalizeDeletion(services, { ...journal, phase });
    }

    const receipt = incompleteReceipt(journal);
    persistDeletionReceipt(files, library.userDataFolder, receipt);
    journalFile.remove();
    return receipt;
  });
}

/** What the page shows of the last deletion. One that still runs is waited for. */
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
