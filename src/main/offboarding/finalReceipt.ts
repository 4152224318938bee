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

/** For as long as the journal lies there. Without a library, nobody can say how far it has come. */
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
  // It is in no file yet.
  return { ...receipt, receiptName: '' };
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
  const counts = countsIn(store, scope);
  if (scope.kind === 'client') return counts;
  return { ...counts, 'advisor-audit-ledger': existingLedger(library)?.countEntries() ?? 0 };
}

function countsIn(store: LibraryStore, scope: OffboardingScope): Readonly<Record<string, number>> {
  const totals = clientBoundTotals(store, scope);
  // A damaged scan counts for every client that it may name.
  return scope.kind === 'client' && isDeletedFromLibrary(store, scope)
    ? Object.fromEntries(Object.keys(totals).map((storeId) => [storeId, 0]))
    : totals;
}
