import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { readExistingDataKey } from '../keys/dataKeyCustody.ts';
import type { RecordCodec } from '../keys/sealedDocument.ts';
import { LibraryKeyMismatchError } from '../library/database/keyCheck.ts';
import {
  ACTIVATION_JOURNAL_FILENAME,
  LIBRARY_DB_FILENAME,
} from '../library/database/libraryCore.ts';
import { openLibraryStore } from '../library/libraryStore.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import { createNodeOffboardingFiles, deletionJournalIn } from '../offboarding/deletionJournal.ts';
import { createAdvisorGovernance } from './firmGovernance.ts';
import { createLazyHandle, createPreparedHandle } from './reopeningHandles.ts';

export type OpenableLibrary = ReturnType<typeof openableLibrary>;

/**
 * The client library for reading. It is opened when a request first needs it, and again after
 * `quiesce` has closed it.
 */
export function openableLibrary(userDataFolder: string, codec: RecordCodec, log: LogCrashEvent) {
  const logError = (error: unknown) => log('mcp-backend-library-open-failed', error);
  const dataKey = createPreparedHandle({
    open: () => readExistingDataKey(codec, userDataFolder),
    dispose: (key) => key.fill(0),
    logError,
  });
  const preparedKey = () => {
    const key = dataKey.get();
    if (!key) throw new Error('mcp-backend: library key unavailable');
    return key;
  };
  const store = createLazyHandle({
    open: () =>
      openLibraryStore({
        file: join(userDataFolder, LIBRARY_DB_FILENAME),
        key: preparedKey(),
        readOnly: true,
      }),
    isPermanent: (error) => error instanceof LibraryKeyMismatchError,
    logError,
  });
  const governance = createAdvisorGovernance(userDataFolder, preparedKey, log);

  let isQuiesced = false;
  function close(): void {
    store.close();
    governance.close();
    dataKey.reset();
  }
  const deletionJournal = deletionJournalIn(userDataFolder, createNodeOffboardingFiles());

  return {
    /** Reads the library's key. Never fails, but without a key `getStore` returns null. */
    prepareKey: dataKey.prepare,
    /** Null if the library cannot be opened. */
    getStore: store.get,
    governance,
    close,

    isQuiesced: () => isQuiesced,
    /**
     * Closes the library's files, because the planner can replace them only while nobody has them
     * open.
     */
    quiesce(): void {
      isQuiesced = true;
      close();
    },
    resume(): void {
      isQuiesced = false;
    },
    /**
     * Whether a restore has begun to replace the library's files, but has not finished. Until then,
     * only the planner can tell which files belong together.
     */
    isActivationUnresolved: () => existsSync(join(userDataFolder, ACTIVATION_JOURNAL_FILENAME)),
    isOffboardingUnresolved: deletionJournal.hasActiveOffboardingSaga,
  };
}
