import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { LibraryClosedReason, LibraryOpenStatus } from '#window-bridge/library/libraryApi.ts';
import { recomputeLibraryLockActive } from '../auditLedger/firmUnlock.ts';
import {
  createLibraryKeyCustody,
  getOrCreateDataKey,
  LIBRARY_KEY_FILENAME,
} from '../keys/dataKeyCustody.ts';
import { KeyWrapperError, requireKeyProtection } from '../keys/keyWrapper.ts';
import type { RecordCodec } from '../keys/sealedDocument.ts';
import { ACTIVATION_JOURNAL_FILENAME } from '../restore/activationJournal.ts';
import { recoverActivationJournalAtStartup } from '../restore/liveActivation.ts';
import { activePlanLoader, activePlanWriter } from './activePlanAccess.ts';
import { LibraryKeyMismatchError } from './database/keyCheck.ts';
import { LIBRARY_DB_FILENAME } from './database/libraryCore.ts';
import { openLibraryStore } from './libraryStore.ts';
import type { LiveLibrary } from './liveLibrary.ts';

/** Tells of work on the library's files that was begun and not ended. */
const OFFBOARDING_DELETION_FILENAME = 'offboarding-deletion.json';

/**
 * Opens the library, once a restore that a crash has interrupted is finished or undone. Where that
 * cannot be done, or an offboarding was interrupted, nobody knows which of its files belong together.
 */
export async function runLibraryStartup(library: LiveLibrary): Promise<void> {
  const { userDataFolder, codec, appVersion, log, backups } = library;
  const restore = await recoverActivationJournalAtStartup(codec, userDataFolder, appVersion);
  if (restore === 'blocked') {
    log('restore-activation-recovery-blocked');
    library.openStatus = closed('activation_recovery_blocked');
  } else if (existsSync(join(userDataFolder, OFFBOARDING_DELETION_FILENAME))) {
    library.openStatus = closed('offboarding_recovery_blocked');
  } else {
    await openLibraryLocked(library);
  }
  await backups?.catchUp().catch((error) => log('complete-backup-startup-failed', error));
  lockForAiConnections(library);
}

function lockForAiConnections({ auditLedger, aiConnections, log }: LiveLibrary): void {
  if (!aiConnections) return;
  try {
    recomputeLibraryLockActive(auditLedger, aiConnections.connectorState);
  } catch (error) {
    log('library-lock-recompute-failed', error);
  }
}

export function isLibraryMade({ userDataFolder }: Pick<LiveLibrary, 'userDataFolder'>): boolean {
  // An interrupted restore may have moved the library aside.
  return [LIBRARY_DB_FILENAME, ACTIVATION_JOURNAL_FILENAME].some((name) =>
    existsSync(join(userDataFolder, name)),
  );
}

/** With the key that this machine's key store guards. The first start makes both. */
async function openLibraryLocked(library: LiveLibrary): Promise<void> {
  const { userDataFolder, codec, log } = library;
  const isNew = !isLibraryMade(library);
  if (isNew && !(await hasKeyStore(codec))) {
    library.openStatus = closed('no_key_store');
    return;
  }
  try {
    const key = isNew ? await getOrCreateDataKey(codec, userDataFolder) : await unsealKey(library);
    try {
      openStoreWithUnsealedKey(library, key);
    } finally {
      key.fill(0);
    }
  } catch (error) {
    library.openStatus = closed(classifyLibraryOpenFailure(error));
    log('library-open-failed', error);
  }
}

function hasKeyStore(codec: RecordCodec): Promise<boolean> {
  return requireKeyProtection(codec).then(
    () => true,
    () => false,
  );
}

function unsealKey({ codec, userDataFolder, log }: LiveLibrary): Promise<Buffer> {
  const custody = createLibraryKeyCustody(codec, (stage) =>
    log('library-key-reseal-failed', { stage }),
  );
  return custody.unsealForOpen(join(userDataFolder, LIBRARY_KEY_FILENAME));
}

function openStoreWithUnsealedKey(library: LiveLibrary, key: Uint8Array): void {
  const { userDataFolder, writeExclusion, auditLedger, aiConnections } = library;
  const file = join(userDataFolder, LIBRARY_DB_FILENAME);
  library.store = openLibraryStore({ file, key, writeExclusion, logger: library });
  library.openStatus = { ok: true };
  auditLedger.configureAuditLedger(key);
  aiConnections?.setLibraryPlanLoader(activePlanLoader(library));
  aiConnections?.setLibraryPlanWriter(activePlanWriter(library));
}

function classifyLibraryOpenFailure(error: unknown): LibraryClosedReason {
  if (error instanceof KeyWrapperError) return 'key_unavailable';
  return error instanceof LibraryKeyMismatchError ? 'key_mismatch' : 'open_failed';
}

function closed(reason: LibraryClosedReason): LibraryOpenStatus {
  return { ok: false, reason };
}
