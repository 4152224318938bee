import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { ConnectorStateFile } from './auditLedger/firmUnlock.ts';
import type { LiveLedger } from './auditLedger/liveLedger.ts';
import type { AiConnectionOperations } from './ipc/aiConnectionHandlers.ts';
import type { LibraryStore } from './library/libraryStore.ts';
import type { ActivePlanSave, ActivePlanSaved } from './library/saveActivePlan.ts';
import type { CrashLogger, LogCrashEvent } from './log/crashLog.ts';
import type { SavedPlanRecordsPackage } from './planRecords/planRecordsPackage.ts';

/**
 * What the program brings up beside its windows. One that a build does not have is null here, and
 * the start passes it over.
 */
export interface OptionalServices {
  readonly keyProtection: KeyProtectionService | null;
  readonly library: LibraryService | null;
  readonly integrations: IntegrationsService | null;
  readonly aiConnections: AiConnectionsService | null;
}

/**
 * Resolves once the first window has its page, or will not get one. Until then this process has to
 * answer the browser at once, so whatever no first page asks for is loaded afterwards.
 */
export type WhenWindowIsThere = Promise<void>;

/** The test whether the system's key store can protect secrets on this machine. */
export interface KeyProtectionService {
  reportOsKeyProtection(report: (probe: object) => void): void;
  /**
   * Checks the key store when it is first called. The system may ask the user for a password then.
   */
  ensureOsKeyProtection(): Promise<boolean>;
}

export interface LibraryService {
  /**
   * Registers the library's handlers and resolves once the library is open. Requests wait for that.
   */
  registerLibraryBridge(logger: CrashLogger): Promise<void>;
  /** Null while no library is open, and another one after a restore. */
  liveLibraryExportSourceHandle(): LibraryStore | null;
}

/** Writes copies of the whole library into a folder, some time after it has changed. */
export interface RollingBackupService {
  noteWrite(): void;
  /**
   * Schedules a backup if one is due, because the library may have changed while the program was
   * not running.
   */
  catchUp(): Promise<void>;
}

/** The connectors to CRM services, and the receipts of documents made for them. */
export interface IntegrationsService extends ClientConnections {
  /** Registers the handlers of the connectors. Requests wait until their stores are open. */
  registerExternalIntegrationsBridge(surroundings: IntegrationsSurroundings): {
    whenIdle(): Promise<void>;
  };
}

export interface IntegrationsSurroundings {
  readonly log: LogCrashEvent;
  /** The library that is open now. */
  library(): LibraryStore | null;
  /** Resolves once the library is open, or is known to stay closed. */
  readonly whenLibraryStarted: Promise<unknown>;
  readonly whenWindowIsThere: WhenWindowIsThere;
}

/** What connections with a CRM do for the library, whose clients they serve. */
export interface ClientConnections {
  /** Remembers a saved package, so that the CRM of each client in it will name it. */
  noteSavedPackage(saved: SavedPlanRecordsPackage): Promise<void>;
  /** `clientId` is null for the whole firm. */
  hasConnections(clientId: string | null): Promise<boolean>;
  /**
   * Deletes everything that is stored about a client's connections. Returns false if a damaged file
   * may still name the client, and throws if another attempt may help.
   */
  removeClient(clientId: string): Promise<boolean>;
  /** Stops all transfers to and from CRMs. Resolves once none is under way. */
  endSyncs(): Promise<void>;
  /** Forgets everything in memory. The caller deletes the files. */
  resetForOffboarding(): void;
}

/** What AI applications may do here, and their way to the plan that is open in the window. */
export interface AiConnectionsService extends AiConnectionOperations {
  /** Must be called before any request reaches the service. */
  setLibrary(library: LibraryForAi): void;
  /**
   * The file in which the processes that serve AI applications read whether the library is locked.
   */
  readonly connectorState: ConnectorStateFile;
  /**
   * Keeps a local server running, which tool hosts ask for the open plan and for the user's
   * consent.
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

/** Null for a plan that cannot be read, or while no library is open. */
export type LibraryPlanLoader = (
  planId: string,
) => { readonly json: string; readonly name: string } | null;
export type LibraryPlanWriter = (plan: ActivePlanSave) => ActivePlanSaved;
