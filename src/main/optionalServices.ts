import type { ConnectorStateFile } from './auditLedger/firmUnlock.ts';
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

/** The local services for AI applications: a headless backend, and the plan open in the window. */
export interface AiConnectionsService extends AiConnectionOperations {
  /** How the plan that is open reaches AI applications. Null while no library is open. */
  setLibraryPlanLoader(loader: LibraryPlanLoader | null): void;
  setLibraryPlanWriter(writer: LibraryPlanWriter | null): void;
  /** Where the processes that serve them learn whether the library is locked. */
  readonly connectorState: ConnectorStateFile;

  createActivePlanSupervisor(options: {
    start(onRuntimeError: (error: unknown) => void): Promise<object>;
    readonly log: LogCrashEvent;
  }): ActivePlanSupervisor;
  setActivePlanSupervisor(supervisor: ActivePlanSupervisor): void;
  startActivePlanIpcHost(
    userDataDir: string,
    report: {
      onRuntimeError(error: unknown): void;
      onEndpointWriteFallback(error: unknown): void;
    },
  ): Promise<object>;
}

export type LibraryPlanLoader = (
  planId: string,
) => { readonly json: string; readonly name: string } | null;
export type LibraryPlanWriter = (plan: ActivePlanSave) => ActivePlanSaved;

export interface ActivePlanSupervisor {
  start(): void;
  close(): void;
}
