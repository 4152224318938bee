import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { LibraryClosedReason, LibraryOpenStatus } from '#window-bridge/library/libraryApi.ts';
import { getOrCreateDataKey, LIBRARY_KEY_FILENAME } from '../keys/dataKeyCustody.ts';
import { KeyWrapperError, requireKeyProtection } from '../keys/keyWrapper.ts';
import type { RecordCodec } from '../keys/sealedDocument.ts';
import { LibraryKeyMismatchError } from '../library/database/keyCheck.ts';
import {
  ACTIVATION_JOURNAL_FILENAME,
  LIBRARY_DB_FILENAME,
} from '../library/database/libraryCore.ts';
import { publishFirmLock, withdrawAiAccess } from '../library/firmLock.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import { openStoreWithUnsealedKey } from '../library/openLiveLibrary.ts';
import {
  recoverFirmKeyRotationBeforeLibraryOpen,
  recoverOffboardingOnStartup,
} from '../offboarding/offboardingRecovery.ts';
import { offboardingServices } from '../offboarding/offboardingServices.ts';
import { resumeBackend } from '../processes/backendQuiesce.ts';
import { recoverActivationJournalAtStartup } from '../restore/liveActivation.ts';

/**
 * Finishes or undoes an interrupted restore, continues an interrupted removal of the firm's files,
 * and then opens the library. If either of the first two is impossible, the library stays closed,
 * because nobody knows which of its files belong together.
 */
export async function runLibraryStartup(library: LiveLibrary): Promise<void> {
  const { userDataFolder, codec, appVersion, log, backups } = library;
  const offboarding = offboardingServices(library);
  const restore = await recoverActivationJournalAtStartup(codec, userDataFolder, appVersion);
  if (restore === 'blocked') {
    log('restore-activation-recovery-blocked');
    library.openStatus = closed('activation_recovery_blocked');
  } else if (await recoverFirmKeyRotationBeforeLibraryOpen(offboarding)) {
    await openLibraryLocked(library);
    // Done before the first backup, which would otherwise contain data that is to be removed.
    await recoverOffboardingOnStartup(offboarding).catch((error) =>
      log('offboarding-recovery-failed', error),
    );
    // A process that was ended during a restore or an offboarding may have left the backend paused.
    void resumeBackend(userDataFolder);
  } else {
    library.openStatus = closed('offboarding_recovery_blocked');
  }
  await backups?.catchUp().catch((error) => log('complete-backup-startup-failed', error));
  // At its end, a restore withdraws the access of AI applications to the library. An interrupted
  // one did not get that far.
  if (restore === 'completed') withdrawAiAccess(library);
  publishFirmLock(library);
}

export function isLibraryMade({ userDataFolder }: Pick<LiveLibrary, 'userDataFolder'>): boolean {
  // An interrupted restore may have moved the library aside.
  return [LIBRARY_DB_FILENAME, ACTIVATION_JOURNAL_FILENAME].some((name) =>
    existsSync(join(userDataFolder, name)),
  );
}

/**
 * Opens the library with the key that this machine's key store protects. If there is a key store,
 * the first start creates both the library and the key.
 */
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

function unsealKey({ keyCustody, userDataFolder }: LiveLibrary): Promise<Buffer> {
  return keyCustody.unsealForOpen(join(userDataFolder, LIBRARY_KEY_FILENAME));
}

function classifyLibraryOpenFailure(error: unknown): LibraryClosedReason {
  if (error instanceof KeyWrapperError) return 'key_unavailable';
  return error instanceof LibraryKeyMismatchError ? 'key_mismatch' : 'open_failed';
}

function closed(reason: LibraryClosedReason): LibraryOpenStatus {
  return { ok: false, reason };
}
