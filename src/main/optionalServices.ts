import type { ConnectorStateFile } from './auditLedger/firmUnlock.ts';
import type { AiConnectionOperations } from './ipc/aiConnectionHandlers.ts';
import type { ActivePlanSave, ActivePlanSaved } from './library/saveActivePlan.ts';
import type { CrashLogger, LogCrashEvent } from './log/crashLog.ts';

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
  liveLibraryExportSourceHandle(): LibraryHandle | null;
}

/** Writes copies of the whole library into a folder, some time after it has changed. */
export interface RollingBackupService {
  noteWrite(): void;
  /** Makes up for what changed while the program was not there to notice. */
  catchUp(): Promise<void>;
}

// The start hands these from one service to the next and never looks into them.
type LibraryHandle = object;
type RecordCodec = object;
type ReceiptPersistence = object;
type RecordStore = object;
type ExportSources = object;

/** The connectors to CRM services, and the receipts of documents made for them. */
export interface IntegrationsService {
  createSealedRecordCodec(): RecordCodec;
  createUserDataGeneratedDocumentPersistence(userDataDir: string): ReceiptPersistence;
  createPersistentGeneratedDocumentReceiptStore(
    persistence: ReceiptPersistence,
    codec: RecordCodec,
    report: { onLoadFailed(state: string): void; onResealFailed(stage: string): void },
  ): RecordStore;
  bindGeneratedDocumentReceiptStore(store: RecordStore): void;
  registerExternalIntegrationsBridge(surroundings: {
    readonly recordCodec: RecordCodec;
    readonly logger: CrashLogger;
    library(): LibraryHandle | null;
    exportSources(): ExportSources | null;
  }): { whenIdle(): Promise<void> };

  createLibraryExportSourceStore(sources: {
    readonly library: LibraryHandle;
    readonly connections: RecordStore;
    readonly documents: RecordStore;
    readonly receipts: RecordStore;
  }): ExportSources;
  defaultConnectorRecordStore(): RecordStore;
  defaultGeneratedDocumentReceiptStore(): RecordStore;
  defaultProviderReceiptStore(): RecordStore;
}

/** The local services for AI applications: a headless backend, and the plan open in the window. */
export interface AiConnectionsService extends AiConnectionOperations {
  isMcpBackendMode(): boolean;
  isLegacyMcpMode(): boolean;
  installBackendKeyCustody(surroundings: {
    readonly platform: NodeJS.Platform;
    isReady(): boolean;
    getUserDataPath(): string;
    setUserDataPath(path: string): void;
  }): void;
  /** The backend lies in a module that no other role loads. */
  loadMcpBackend(): Promise<{ runMcpBackend(): Promise<void> }>;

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
