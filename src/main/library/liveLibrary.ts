import type { LibraryOpenStatus } from '#window-bridge/library/libraryApi.ts';
import type { LiveLedger } from '../auditLedger/liveLedger.ts';
import type { LibraryKeyCustody } from '../keys/dataKeyCustody.ts';
import type { RecordCodec } from '../keys/sealedDocument.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import type {
  AiConnectionsService,
  ClientConnections,
  RollingBackupService,
} from '../optionalServices.ts';
import type { InProcessMutex } from '../waiting/inProcessMutex.ts';
import type { StoreWriteExclusion } from '../waiting/writeExclusion.ts';
import type { LibraryStore } from './libraryStore.ts';

/** The library of this process, with all that its start, its handlers and its neighbours share. */
export interface LiveLibrary {
  /** Null while no library is open. Another one after a restore. */
  store: LibraryStore | null;
  openStatus: LibraryOpenStatus;
  readonly userDataFolder: string;
  readonly appVersion: string;
  readonly codec: RecordCodec;
  readonly keyCustody: LibraryKeyCustody;
  /** Held by whoever replaces the library's files. */
  readonly writeExclusion: StoreWriteExclusion;
  /** Held by each export, and by whoever replaces the library's files. */
  readonly exportMutex: InProcessMutex;
  /** Sealed under the same key. */
  readonly auditLedger: LiveLedger;
  readonly log: LogCrashEvent;
  backups: RollingBackupService | null;
  readonly aiConnections: Pick<AiConnectionsService, 'connectorState'> | null;
  /** With the CRMs that clients are connected to. */
  readonly integrations: ClientConnections | null;
}
