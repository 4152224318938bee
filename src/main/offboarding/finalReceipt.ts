import type {
  OffboardingReceipt,
  OffboardingScope,
} from '#window-bridge/library/offboardingApi.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { openPinnedArchive } from './archivePin.ts';
import { clientBoundTotals } from './clientBoundTotals.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';
import { isDeletedFromLibrary, reconcileDeletionPhase } from './libraryDeletion.ts';
import {
  incompleteReceipt,
  persistDeletionReceipt,
  receiptOf,
  recoverDeferredOffboarding,
} from './offboardingReceipt.ts';
import { existingLedger, type OffboardingServices } from './offboardingServices.ts';

/**
 * Stores the receipt of a deletion, and deletes its journal unless part of the cleanup still has to
 * be done.
 */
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

/**
 * Returns the receipt of a deletion whose journal still exists. While the library is closed, the
 * progress is unknown and the receipt says "deferred".
 */
export function unfinishedReceipt(
  store: LibraryStore | null,
  journal: DeletionIntentJournal,
): OffboardingReceipt {
  if (!store) return recoverDeferredOffboarding();
  if (reconcileDeletionPhase(journal, store) === 'intent') return incompleteReceipt(journal);
  const receipt = receiptOf(journal, {
    completedAtUtc: journal.writtenAtUtc,
    status: 'degraded',
    countsAfter: countsIn(store, journal.scope),
    cleaned: [...(journal.cleanupResults ?? []), { kind: 'deletion-traces', ok: false }],
    degradationReasons: ['mandatory_cleanup_pending'],
  });
  // The name stays empty, because this receipt is not stored.
  return { ...receipt, receiptName: '' };
}

/**
 * Whether the export that the deletion relies on is still intact at the path where it was saved.
 * False if that path is unknown.
 */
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
  const counts = countsIn(store, scope);
  if (scope.kind === 'client') return counts;
  return { ...counts, 'advisor-audit-ledger': existingLedger(library)?.countEntries() ?? 0 };
}

function countsIn(store: LibraryStore, scope: OffboardingScope): Readonly<Record<string, number>> {
  const totals = clientBoundTotals(store, scope);
  // An unreadable scan may be counted even for a client who is already deleted, because it could
  // name any client.
  return scope.kind === 'client' && isDeletedFromLibrary(store, scope)
    ? Object.fromEntries(Object.keys(totals).map((storeId) => [storeId, 0]))
    : totals;
}
