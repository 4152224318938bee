import { CompleteExportError } from '#archive-parser/archive/exportFailure.ts';
import type { OffboardingReceipt } from '#window-bridge/library/offboardingApi.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';
import { finalizeDeletion } from './finalizeDeletion.ts';
import { replaceFirmFiles } from './firmKeyRotation.ts';
import { isDeletedFromLibrary } from './libraryDeletion.ts';
import {
  persistDeletionReceipt,
  readOffboardingRecoveryNotice,
  receiptOf,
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
  const { journalFile, library, files } = services;
  const journal = library.store && journalFile.read();
  if (!library.store || !journal) return;
  const phase = reconcileDeletionPhase(journal, library.store);
  if (phase !== 'intent') {
    await holdLibrary(library, () => finalizeDeletion(services, { ...journal, phase }));
    return;
  }

  const receipt = receiptOf(journal, {
    completedAtUtc: journal.writtenAtUtc,
    status: 'incomplete',
    countsAfter: {},
    cleaned: [],
  });
  persistDeletionReceipt(files, library.userDataFolder, receipt);
  journalFile.remove();
}

/** The program may have ended between a deletion and the journal that tells of it. */
function reconcileDeletionPhase(
  { phase, scope }: DeletionIntentJournal,
  store: LibraryStore,
): DeletionIntentJournal['phase'] {
  return phase === 'intent' && isDeletedFromLibrary(store, scope) ? 'library-deleted' : phase;
}

/** When somebody asks for it: the part of a firm's cleanup that failed. */
export async function retryPendingOffboardingCleanup(
  services: OffboardingServices,
): Promise<OffboardingReceipt> {
  const { library, journalFile } = services;
  return holdLibrary(library, async () => {
    const journal = journalFile.read();
    if (journal?.scope.kind !== 'firm' || journal.phase !== 'cleanup-pending') {
      throw new CompleteExportError('offboarding_retry_required');
    }
    return finalizeDeletion(services, journal);
  });
}

/** What the page shows of the last deletion. */
export function lastOffboardingReceipt({
  journalFile,
  files,
  library,
}: OffboardingServices): OffboardingReceipt | null {
  const isOpen =
    journalFile.hasActiveOffboardingSaga() && journalFile.read()?.phase !== 'cleanup-pending';
  return isOpen
    ? recoverDeferredOffboarding()
    : readOffboardingRecoveryNotice(files, library.userDataFolder);
}
