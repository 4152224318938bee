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
  /** Asks the key store, and with it perhaps a person, when it is first called. */
  ensureOsKeyProtection(): Promise<boolean>;
}

/** The client library. */
export interface LibraryService {
  /** Resolves when the library is open; whoever calls one of its handlers waits for that. */
  registerLibraryBridge(logger: CrashLogger): Promise<void>;
  /** Null while no library is open, and another one after a restore. */
  liveLibraryExportSourceHandle(): LibraryStore | null;
}

/** Writes copies of the whole library into a folder, some time after it has changed. */
export interface RollingBackupService {
  noteWrite(): void;
  /** Makes up for what changed while the program was not there to notice. */
  catchUp(): Promise<void>;
}

/** The connectors to CRM services, and the receipts of documents made for them. */
export interface IntegrationsService extends ClientConnections {
  /** Whoever calls one of its handlers waits until its stores are open. */
  registerExternalIntegrationsBridge(surroundings: IntegrationsSurroundings): {
    whenIdle(): Promise<void>;
  };
}

export interface IntegrationsSurroundings {
  readonly log: LogCrashEvent;
  /** The library that is open now. */
  library(): LibraryStore | null;
  /** Resolves when the library has opened, or will not. */
  readonly whenLibraryStarted: Promise<unknown>;
  readonly whenWindowIsThere: WhenWindowIsThere;
}

/** What connections with a CRM do for the library, whose clients they serve. */
export interface ClientConnections {
  /** A saved package will be named in the CRM of each client that it tells of. */
  noteSavedPackage(saved: SavedPlanRecordsPackage): Promise<void>;
  /** Null stands for the whole firm. */
  hasConnections(clientId: string | null): Promise<boolean>;
  /**
   * Takes all that is kept of a client's connections. Answers false where a damaged file may still
   * name the client, and fails where another try may help.
   */
  removeClient(clientId: string): Promise<boolean>;
  /** Resolves once nothing is under way with any CRM. */
  endSyncs(): Promise<void>;
  /** Forgets everything. The files are left to the caller. */
  resetForOffboarding(): void;
}

/** What AI applications may do here, and their way to the plan that is open in the window. */
export interface AiConnectionsService extends AiConnectionOperations {
  /** Comes before anything is asked of the service. */
  setLibrary(library: LibraryForAi): void;
  /** Where the processes that serve AI applications learn whether the library is locked. */
  readonly connectorState: ConnectorStateFile;
  /** Keeps up the local server that tool hosts ask for the open plan, and for the person's consent. */
  startActivePlanBridge(log: LogCrashEvent, whenWindowIsThere: WhenWindowIsThere): void;
}

/** The library that this process opens, and opens again after a restore. */
export interface LibraryForAi {
  /** Resolves once it is open, or is known not to be. */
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
