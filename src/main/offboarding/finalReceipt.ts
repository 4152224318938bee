import type {
  OffboardingReceipt,
  OffboardingScope,
} from '#window-bridge/library/offboardingApi.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { openPinnedArchive } from './archivePin.ts';
import { clientBoundTotals } from './clientBoundTotals.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';
import { isDeletedFromLibrary } from './libraryDeletion.ts';
import { persistDeletionReceipt, receiptOf } from './offboardingReceipt.ts';
import { existingLedger, type OffboardingServices } from './offboardingServices.ts';

/** Closes a deletion. Where some of the cleanup is still to be done, its journal stays. */
export async function persistFinalReceipt(
  { library, files, journalFile }: OffboardingServices,
  journal: DeletionIntentJournal,
): Promise<OffboardingReceipt> {
  const { phase, scope, cleanupResults: cleaned = [] } = journal;
  const isCleanupPending = phase === 'cleanup-pending';
  const degradationReasons = [
    ...(isCleanupPending ? ['mandatory_cleanup_pending'] : []),
    ...((await isArchiveWhole(journal)) ? [] : ['archive_integrity_lost']),
  ];
  const undegraded = cleaned.every(({ ok }) => ok) ? 'completed' : 'completed-with-residue';
  const receipt = receiptOf(journal, {
    completedAtUtc: new Date().toISOString(),
    status: degradationReasons.length > 0 ? 'degraded' : undegraded,
    countsAfter: recountAfter(library, scope),
    cleaned,
    degradationReasons,
  });
  persistDeletionReceipt(files, library.userDataFolder, receipt);
  if (!isCleanupPending) journalFile.remove();
  return receipt;
}

/** Whether the export that the deletion rests on still stands where it was saved. */
async function isArchiveWhole({ archivePath, manifestSha256 }: DeletionIntentJournal) {
  if (archivePath === undefined) return false;
  try {
    const archive = await openPinnedArchive(archivePath);
    try {
      await archive.verify(manifestSha256);
    } finally {
      await archive.close();
    }
    return true;
  } catch {
    return false;
  }
}

function recountAfter(
  library: LiveLibrary,
  scope: OffboardingScope,
): Readonly<Record<string, number>> {
  const { store } = library;
  if (!store) throw new Error('no client library is open');
  const totals = clientBoundTotals(store, scope);
  if (scope.kind === 'firm') {
    return { ...totals, 'advisor-audit-ledger': existingLedger(library)?.countEntries() ?? 0 };
  }
  // A damaged scan counts for every client that it may name.
  return isDeletedFromLibrary(store, scope)
    ? Object.fromEntries(Object.keys(totals).map((storeId) => [storeId, 0]))
    : totals;
}
