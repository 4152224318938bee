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

/**
 * The library of this process, with what its startup, its message handlers and other services
 * share.
 */
export interface LiveLibrary {
  /** Null while no library is open. A restore puts another object here. */
  store: LibraryStore | null;
  openStatus: LibraryOpenStatus;
  readonly userDataFolder: string;
  readonly appVersion: string;
  readonly codec: RecordCodec;
  readonly keyCustody: LibraryKeyCustody;
  /** Held while a restore or an offboarding replaces the library's files. */
  readonly writeExclusion: StoreWriteExclusion;
  /**
   * Held during each export, and while a restore or an offboarding replaces the library's files.
   */
  readonly exportMutex: InProcessMutex;
  /** Encrypted with the library's key. */
  readonly auditLedger: LiveLedger;
  readonly log: LogCrashEvent;
  backups: RollingBackupService | null;
  readonly aiConnections: Pick<AiConnectionsService, 'connectorState'> | null;
  /** The connections between clients and their records in CRMs. */
  readonly integrations: ClientConnections | null;
}
