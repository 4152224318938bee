import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { ConnectorStateFile } from './auditLedger/firmUnlock.ts';
import type { LiveLedger } from './auditLedger/liveLedger.ts';
import type { AiConnectionOperations } from './ipc/aiConnectionHandlers.ts';
import type { LibraryStore } from './library/libraryStore.ts';
import type { ActivePlanSave, ActivePlanSaved } from './library/saveActivePlan.ts';
import type { CrashLogger, LogCrashEvent } from './log/crashLog.ts';
import type { SavedPlanRecordsPackage } from './planRecords/planRecordsPackage.ts';

/**
 * The services that the program starts beside its windows. Any of them can be null, as in tests,
 * and is then skipped.
 */
export interface OptionalServices {
  readonly keyProtection: KeyProtectionService | null;
  readonly library: LibraryService | null;
  readonly integrations: IntegrationsService | null;
  readonly aiConnections: AiConnectionsService | null;
}

/**
 * Resolves once the first window has its page, or will not get one. Until then, this process has to
 * answer the browser at once, so modules that the first page does not need are loaded afterwards.
 */
export type WhenWindowIsThere = Promise<void>;

/** Tells whether the system's key store can protect secrets on this machine. */
export interface KeyProtectionService {
  reportOsKeyProtection(report: (probe: object) => void): void;
  /**
   * Returns whether the key store can protect secrets. May probe it first, and the system may then
   * ask the user for a password.
   */
  ensureOsKeyProtection(): Promise<boolean>;
}

export interface LibraryService {
  /**
   * Registers the library's handlers, and resolves once the library is open or is known to stay
   * closed. Requests that need the library wait for that.
   */
  registerLibraryBridge(logger: CrashLogger): Promise<void>;
  /**
   * The library that is open now, which a restore replaces by another one. Null while none is open.
   */
  liveLibraryExportSourceHandle(): LibraryStore | null;
}

/** Writes copies of the whole library into a folder, some time after it has changed. */
export interface RollingBackupService {
  noteWrite(): void;
  /**
   * Schedules a backup if one is due, because the program may have ended before it could back up
   * the last changes.
   */
  catchUp(): Promise<void>;
}

/** The connections with CRMs, and the saved documents that the program reports to the CRMs. */
export interface IntegrationsService extends ClientConnections {
  /** Registers the handlers of the connectors. Requests wait until their stores are open. */
  registerExternalIntegrationsBridge(surroundings: IntegrationsSurroundings): {
    whenIdle(): Promise<void>;
  };
}

export interface IntegrationsSurroundings {
  readonly log: LogCrashEvent;
  /** The library that is open now, or null. */
  library(): LibraryStore | null;
  /** Resolves once the library is open, or is known to stay closed. */
  readonly whenLibraryStarted: Promise<unknown>;
  readonly whenWindowIsThere: WhenWindowIsThere;
}

/** What the library needs of its clients' connections with CRMs. */
export interface ClientConnections {
  /** Remembers a saved package, so that syncs can report it to the CRMs of its clients. */
  noteSavedPackage(saved: SavedPlanRecordsPackage): Promise<void>;
  /** `clientId` is null for the whole firm. */
  hasConnections(clientId: string | null): Promise<boolean>;
  /**
   * Deletes everything that is stored about a client's connections. Returns false if a damaged file
   * may still name the client, and throws if another attempt may help.
   */
  removeClient(clientId: string): Promise<boolean>;
  /** Ends all transfers to and from CRMs. Resolves once they have stopped. */
  endSyncs(): Promise<void>;
  /** Forgets the connections and their past transfers in memory. The caller deletes the files. */
  resetForOffboarding(): void;
}

/** What AI applications may do here, and their way to the plan that is open in the window. */
export interface AiConnectionsService extends AiConnectionOperations {
  /** Must be called before any request reaches the service. */
  setLibrary(library: LibraryForAi): void;
  /** The file in which tool hosts read whether the library is locked for AI applications. */
  readonly connectorState: ConnectorStateFile;
  /**
   * Keeps a local server running, which gives tool hosts the open plan, saves the plans that they
   * send, and asks the user for consent.
   */
  startActivePlanBridge(log: LogCrashEvent, whenWindowIsThere: WhenWindowIsThere): void;
}

/** The library of this process, also after a restore has replaced it. */
export interface LibraryForAi {
  /** Resolves once the library is open, or is known to stay closed. */
  readonly whenStarted: Promise<void>;
  readonly auditLedger: LiveLedger;
  actingAdviser(): AdvisorIdentity | null;
  readonly loadPlan: LibraryPlanLoader;
  readonly savePlan: LibraryPlanWriter;
}

/** Null for a plan that does not exist or cannot be read, and while no library is open. */
export type LibraryPlanLoader = (
  planId: string,
) => { readonly json: string; readonly name: string } | null;
export type LibraryPlanWriter = (plan: ActivePlanSave) => ActivePlanSaved;
