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
  /** Null while no library is open. A restore and the removal of a firm put another object here. */
  store: LibraryStore | null;
  openStatus: LibraryOpenStatus;
  readonly userDataFolder: string;
  readonly appVersion: string;
  readonly codec: RecordCodec;
  readonly keyCustody: LibraryKeyCustody;
  /** Held during a restore or an offboarding, so that nobody else writes to the library. */
  readonly writeExclusion: StoreWriteExclusion;
  /**
   * Held during each complete export, preview of a restore, restore and offboarding, so that only
   * one of them runs at a time.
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
