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
 * Carries a deletion on from the phase that it has reached, and closes it with a receipt. When this
 * throws, the journal stays, and the next start carries on.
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
      // Whatever anybody entered now would go with the rest at the next start.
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

/** What the client is called in a CRM, and what was sent there. */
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
  // What they still wrote would lie on a computer that was cleaned.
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

/** Outside the library, where plans once lay in the clear. */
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
