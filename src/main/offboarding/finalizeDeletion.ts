import { join } from 'node:path';
import { wrapNonCompleteExport } from '#archive-parser/archive/exportFailure.ts';
import type { OffboardingReceipt } from '#window-bridge/library/offboardingApi.ts';
import { runInOwnThread } from '../export/ownThread.ts';
import { readExistingDataKey } from '../keys/dataKeyCustody.ts';
import { LIBRARY_DB_FILENAME } from '../library/database/libraryCore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { closeLibrary, openStoreWithUnsealedKey } from '../library/openLiveLibrary.ts';
import { PlanCopies } from '../planCopies/planCopies.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';
import { persistFinalReceipt } from './finalReceipt.ts';
import { isMandatoryFailure, wholeFirmCleanup } from './firmCleanup.ts';
import { replaceFirmFiles } from './firmKeyRotation.ts';
import type { FreedPages } from './freedPagesWorker.ts';
import { deleteFromLibrary } from './libraryDeletion.ts';
import { existingLedger, type OffboardingServices } from './offboardingServices.ts';

/**
 * Continues a deletion from the phase that it has reached, and returns its receipt. If this throws,
 * the journal is still there, so that the deletion can be continued.
 */
export async function finalizeDeletion(
  services: OffboardingServices,
  found: DeletionIntentJournal,
): Promise<OffboardingReceipt> {
  const { library } = services;
  try {
    const deleted = deleteRecords(services, found);
    const isFirm = found.scope.kind === 'firm';
    const finished = await (isFirm ? removeFirm : removeTraces)(services, deleted);
    return await persistFinalReceipt(services, finished);
  } catch (error) {
    if (isFirmStillThere(found)) {
      // Closed, because the next start may delete the rest of the library, and with it anything
      // that people would enter until then.
      closeLibrary(library);
      library.openStatus = { ok: false, reason: 'offboarding_recovery_blocked' };
    }
    throw error;
  }
}

function isFirmStillThere({ scope, phase }: DeletionIntentJournal): boolean {
  return scope.kind === 'firm' && phase !== 'cleanup-pending' && phase !== 'recounted';
}

function deleteRecords(
  { library, journalFile }: OffboardingServices,
  journal: DeletionIntentJournal,
): DeletionIntentJournal {
  const { store } = library;
  if (journal.phase !== 'intent') return journal;
  if (!store) throw new Error('no client library is open');
  library.writeExclusion.runExclusive(() => deleteFromLibrary(store, journal.scope));
  return journalFile.advance(journal, { phase: 'library-deleted' });
}

async function removeTraces(
  { library, journalFile }: OffboardingServices,
  journal: DeletionIntentJournal,
): Promise<DeletionIntentJournal> {
  if (journal.phase === 'recounted') return journal;
  removePlanCopies(library, journal);
  const areConnectionsGone = await removeConnections(library, journal);
  const task: FreedPages = { databaseFile: join(library.userDataFolder, LIBRARY_DB_FILENAME) };
  await runInOwnThread(new URL('./freedPagesWorker.ts', import.meta.url), task);
  return journalFile.advance(journal, {
    formatVersion: 2,
    phase: 'recounted',
    ...(!areConnectionsGone && { cleanupResults: [{ kind: 'connector-records', ok: false }] }),
  });
}

/**
 * Deletes what connections with a CRM store about the client. Returns false if some of it may
 * remain.
 */
async function removeConnections({ integrations }: LiveLibrary, { scope }: DeletionIntentJournal) {
  if (scope.kind === 'firm' || !integrations) return true;
  return integrations.removeClient(scope.clientId);
}

async function removeFirm(
  services: OffboardingServices,
  found: DeletionIntentJournal,
): Promise<DeletionIntentJournal> {
  if (found.phase === 'recounted') return found;
  removePlanCopies(services.library, found);
  const emptied = await putEmptyLibraryInPlace(services, found);
  // A sync in progress could write files after the cleanup.
  await services.library.integrations?.endSyncs();
  const cleanupResults = wholeFirmCleanup(services, emptied);
  if (emptied.phase === 'key-rotated') {
    const isRecovered = found.phase === 'key-rotated';
    const rotated = { kind: 'library-key-rotated', ok: true };
    cleanupResults.push(isRecovered ? { ...rotated, detail: 'recovered' } : rotated);
  }
  const pendingCleanup = cleanupResults.filter(isMandatoryFailure);
  const { pendingCleanup: _before, ...journal } = emptied;
  return services.journalFile.advance(journal, {
    formatVersion: 2,
    cleanupResults,
    ...(pendingCleanup.length > 0
      ? { phase: 'cleanup-pending', pendingCleanup }
      : { phase: 'recounted' }),
  });
}

/**
 * Deletes the unencrypted copies of the plans. A plan may have such a copy from a time without a
 * library.
 */
function removePlanCopies({ userDataFolder }: LiveLibrary, { planIds }: DeletionIntentJournal) {
  const copies = new PlanCopies(userDataFolder);
  for (const id of planIds ?? []) copies.remove(id);
}

async function putEmptyLibraryInPlace(
  services: OffboardingServices,
  found: DeletionIntentJournal,
): Promise<DeletionIntentJournal> {
  const { library, journalFile } = services;
  if (found.phase === 'key-rotated' || found.phase === 'cleanup-pending') return found;
  let journal = found;
  if (journal.phase === 'library-deleted') {
    existingLedger(library)?.wipeForOffboarding();
    journal = journalFile.advance(journal, { phase: 'ledger-deleted' });
  }
  closeLibrary(library);
  try {
    journal = await replaceFirmFiles(services, journal);
  } catch (error) {
    throw wrapNonCompleteExport(error, 'offboarding_retry_required', {});
  }
  const key = await readExistingDataKey(library.codec, library.userDataFolder);
  try {
    library.writeExclusion.runExclusive(() => openStoreWithUnsealedKey(library, key));
  } finally {
    key.fill(0);
  }
  return journal;
}
