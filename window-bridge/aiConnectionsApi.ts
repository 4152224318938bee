/** How the window connects AI applications to the planner, and governs what they may see. */
export interface AiConnectionsApi {
  /** How an AI application is to be set up by hand. */
  ensureClientConfig(): Promise<ManualSetup>;
  /** The credential is in this answer and nowhere else. An earlier one no longer works. */
  generateManualConnection(): Promise<ManualSetup>;
  getStatus(): Promise<AiConnectionsStatus>;
  detectClients(): Promise<readonly AiClient[]>;

  previewConnect(clientId: string): Promise<ConfigPreview>;
  performConnect(clientId: string, input: ConfigConsent): Promise<ConfigWritten>;
  previewRepair(connectionId: string): Promise<ConfigPreview>;
  performRepair(connectionId: string, input: ConfigConsent): Promise<ConfigWritten>;

  retryActivePlanBridge(): Promise<AiConnectionsStatus>;
  listConnections(options?: { readonly skipDiagnosis?: boolean }): Promise<ConnectionsView>;
  setPermission(
    connectionId: string,
    key: SettablePermission,
    value: boolean,
  ): Promise<ConnectionChange>;
  revokeConnection(connectionId: string): Promise<ConnectionChange>;
  enable(): Promise<ConnectionChange>;
  disable(): Promise<ConnectionChange>;
  endSessions(): Promise<{ readonly ended: number; readonly failed: number }>;
  runDoctor(): Promise<DoctorReport>;
  resetState(): Promise<ConnectionChange>;

  /** Tells AI applications which plan the window shows. */
  setActivePlan(plan: ActivePlan): Promise<void>;
  clearActivePlan(): Promise<void>;

  getUnlockState(): Promise<FirmUnlockState>;
  performUnlock(input: { readonly attested: boolean }): Promise<FirmUnlockChange>;
  revokeUnlock(): Promise<FirmUnlockChange>;
  listLedger(): Promise<LedgerAnswer>;

  /** An AI application has saved this plan to the library. */
  onLibraryPlanSaved(
    listener: (saved: { readonly planId: string; readonly clientId: string }) => void,
  ): () => void;
  onGovernanceRecordFailed(
    listener: (failed: { readonly unrecordedEvents: number }) => void,
  ): () => void;
}

export interface ManualSetup {
  readonly command: string;
  readonly args: readonly string[];
  readonly configPath: string;
  readonly configJson: string;
  readonly codexToml: string;
  readonly hasConnection: boolean;
  readonly credential?: string;
  readonly mergeHints: readonly string[];
  readonly mcpFlag: string;
  readonly cliPath: string;
}

export interface AiConnectionsStatus {
  readonly configPath: string | null;
  readonly packaged: boolean;
  readonly activePlanBridge: {
    readonly state: 'starting' | 'running' | 'failed';
    readonly attempts: number;
    readonly lastErrorCode?: string;
  };
}

/** An AI application that the planner knows, whether it is on this machine or not. */
export interface AiClient {
  readonly id: string;
  readonly displayName: string;
  readonly format: 'json' | 'toml';
  readonly autoWritable: boolean;
  readonly restartHint: string;
  readonly candidates: readonly { readonly path: string; readonly exists: boolean }[];
  readonly detected: boolean;
  readonly existingPaths: readonly string[];
}

/** Tells whether a file is still the one that was shown. */
export interface FileFingerprint {
  readonly mtimeMs: number;
  readonly size: number;
  readonly sha256: string;
}

/** What a connection would write into an AI application's configuration, its credential masked. */
export type ConfigPreview =
  | {
      readonly ok: true;
      readonly targetPath: string;
      readonly action: 'create' | 'add-mcpservers' | 'add-entry' | 'replace-entry';
      readonly maskedAfterText: string;
      readonly fingerprint: FileFingerprint | null;
      readonly alreadyConnected: boolean;
    }
  | { readonly ok: false; readonly reason: string };

export interface ConfigConsent {
  /** The person has seen the preview and agreed to it. */
  readonly attested: boolean;
  readonly expectedFingerprint: FileFingerprint | null;
}

export type ConfigWritten =
  | {
      readonly ok: true;
      readonly connectionId: string;
      readonly targetPath: string;
      readonly backupPath: string | null;
      readonly status: 'connected' | 'written-divergent';
    }
  | { readonly ok: false; readonly reason: string };

export interface ConnectionsView {
  readonly stateStatus: 'ok' | 'corrupt' | 'absent';
  readonly enabled: boolean;
  readonly connections: readonly AiConnection[];
  readonly legacySessions: readonly AiSession[];
  readonly orphanSessions: readonly AiSession[];
}

export interface AiConnection {
  readonly id: string;
  readonly label: string;
  readonly kind: 'issued' | 'legacy';
  readonly createdAtIso: string;
  readonly permissions: {
    readonly allowCalculations: boolean;
    readonly allowActivePlanRead: boolean;
    readonly allowLibraryRead: boolean;
    readonly allowLibraryWrite: boolean;
  };
  readonly configWrittenTo: boolean;
  readonly rotation: 'config' | 'regenerate' | null;
  readonly health: ConnectionHealth | null;
  readonly sessions: readonly AiSession[];
}

export type SettablePermission = 'allowActivePlanRead' | 'allowLibraryRead';

export type ConnectionHealth =
  | 'healthy'
  | 'config-missing'
  | 'config-unreadable'
  | 'entry-missing'
  | 'credential-stale'
  | 'path-drift'
  | 'divergent-copy';

export interface AiSession {
  readonly instanceId: string;
  readonly connected: boolean;
  readonly ageMs: number;
  readonly startedAtIso: string;
  readonly clientName: string | null;
  readonly clientVersion: string | null;
  readonly protocolEra: 'legacy' | 'modern' | null;
  readonly mcpVersion: string | null;
  readonly engineVersion: string | null;
  readonly hostVersion: string;
}

export type ConnectionChange =
  | { readonly ok: true }
  | {
      readonly ok: false;
      readonly error:
        | 'STATE_CORRUPT'
        | 'NOT_FOUND'
        | 'NOT_GRANTABLE'
        | 'NOT_SETTABLE'
        | 'FIRM_LOCKED';
    };

export interface DoctorReport {
  readonly findings: readonly DoctorFinding[];
  readonly checkedAtIso: string;
}

export interface DoctorFinding {
  readonly code: string;
  readonly severity: 'error' | 'warning' | 'info';
  readonly connectionId: string | null;
  readonly message: string;
  readonly repair:
    | 'reset-state'
    | 'enable-connector'
    | 'retry-bridge'
    | 'reconnect'
    | 'open-app'
    | null;
}

export interface ActivePlan {
  readonly planId: string;
  readonly name?: string;
}

export interface FirmUnlockState {
  readonly unlocked: boolean;
  readonly unlockedAtIso: string | null;
  readonly unlockedByAccount: string | null;
  readonly unrecordedGovernanceEvents: number;
}

export type FirmUnlockChange =
  | { readonly ok: true; readonly state: FirmUnlockState }
  | {
      readonly ok: false;
      readonly error: 'NOT_ATTESTED' | 'LEDGER_UNAVAILABLE' | 'STATE_CORRUPT' | 'ALREADY_UNLOCKED';
    };

export type LedgerAnswer =
  | { readonly ok: true; readonly entries: readonly LedgerEntry[] }
  | { readonly ok: false; readonly error: 'unreadable' };

export interface LedgerEntry {
  readonly id: string;
  readonly occurredAtIso: string;
  readonly eventType: 'grant' | 'access' | 'unlock' | 'revoke' | 'rotation';
  readonly connectionLabel: string | null;
  readonly toolName: string | null;
  readonly householdNames: readonly string[];
  readonly permissionKey: string | null;
  readonly note: string | null;
  /** The row could not be read, and this stands in its place. */
  readonly corrupted?: true;
}
