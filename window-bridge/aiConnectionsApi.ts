import { z } from 'zod';
import type { AuditEventType } from '#archive-parser/records/planRecords/auditLogRules.ts';
import { event, request } from './channelTable.ts';

/** Everything but `true` counts as false. */
const attested = z.boolean().catch(false);

/** The schema for consent to connect an AI application, or to repair its connection. */
const consentFor = (method: string) => {
  const malformed = `desktop.mcp.${method}: malformed expectedFingerprint`;
  const fingerprint = z.object(
    { mtimeMs: z.number(malformed), size: z.number(malformed), sha256: z.string(malformed) },
    malformed,
  );
  return z.object({
    /** Whether the user has seen the preview and agreed to it. */
    attested,
    expectedFingerprint: fingerprint.nullable().default(null),
  });
};

const activePlan = z.object({
  planId: z.string().regex(/\S/),
  name: z.string().optional().catch(undefined),
});

const SETTABLE_PERMISSIONS = ['allowActivePlanRead', 'allowLibraryRead'] as const;

const diagnosisOptions = z
  .object({ skipDiagnosis: z.boolean().optional() })
  .or(z.custom<undefined>((value) => Object(value) !== value).transform(() => undefined));

/** How the window connects AI applications to the planner, and governs what they may see. */
export const aiConnectionChannels = {
  /** Returns how to set up an AI application by hand, without a credential. */
  ensureClientConfig: request('desktop:mcp:ensure-client-config').answers<ManualSetup>(),
  /**
   * Makes a new credential for the manual connection, and an earlier one no longer works. The
   * credential is in the answer and in the settings file at `configPath`.
   */
  generateManualConnection: request(
    'desktop:mcp:generate-manual-connection',
  ).answers<ManualSetup>(),
  getStatus: request('desktop:mcp:get-status').answers<AiConnectionsStatus>(),
  detectClients: request('desktop:mcp:detect-clients').answers<readonly AiClient[]>(),

  previewConnect: request('desktop:mcp:preview-connect', z.string()).answers<ConfigPreview>(),
  performConnect: request(
    'desktop:mcp:perform-connect',
    z.string(),
    consentFor('performConnect'),
  ).answers<ConfigWritten>(),
  previewRepair: request('desktop:mcp:preview-repair', z.string()).answers<ConfigPreview>(),
  performRepair: request(
    'desktop:mcp:perform-repair',
    z.string(),
    consentFor('performRepair'),
  ).answers<ConfigWritten>(),

  retryActivePlanBridge: request(
    'desktop:mcp:retry-active-plan-bridge',
  ).answers<AiConnectionsStatus>(),
  listConnections: request(
    'desktop:mcp:list-connections',
    diagnosisOptions.optional(),
  ).answers<ConnectionsView>(),
  setPermission: request(
    'desktop:mcp:set-permission',
    z.string(),
    z.enum(SETTABLE_PERMISSIONS),
    z.boolean(),
  ).answers<ConnectionChange>(),
  revokeConnection: request(
    'desktop:mcp:revoke-connection',
    z.string(),
  ).answers<ConnectionChange>(),
  enable: request('desktop:mcp:enable').answers<ConnectionChange>(),
  disable: request('desktop:mcp:disable').answers<ConnectionChange>(),
  endSessions: request('desktop:mcp:end-sessions').answers<EndedSessions>(),
  runDoctor: request('desktop:mcp:run-doctor').answers<DoctorReport>(),
  resetState: request('desktop:mcp:reset-state').answers<ConnectionChange>(),

  /**
   * Tells the desktop process which plan is open, because AI applications may read it if the user
   * allows that.
   */
  setActivePlan: request('desktop:mcp:set-active-plan', activePlan).answers<void>(),
  clearActivePlan: request('desktop:mcp:clear-active-plan').answers<void>(),

  getUnlockState: request('desktop:mcp:get-unlock-state').answers<FirmUnlockState>(),
  performUnlock: request(
    'desktop:mcp:perform-unlock',
    z.object({ attested }).catch({ attested: false }),
  ).answers<FirmUnlockChange>(),
  revokeUnlock: request('desktop:mcp:revoke-unlock').answers<FirmUnlockChange>(),
  listLedger: request('desktop:mcp:list-ledger').answers<LedgerAnswer>(),

  /** Called when an AI application has saved a plan to the library. */
  onLibraryPlanSaved: event<{ readonly planId: string; readonly clientId: string }>(
    'desktop:mcp:library-plan-saved',
  ),
  onGovernanceRecordFailed: event<{ readonly unrecordedEvents: number }>(
    'desktop:mcp:governance-record-failed',
  ),
};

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

/** Shows whether a settings file has changed since its preview. */
interface FileFingerprint {
  readonly mtimeMs: number;
  readonly size: number;
  readonly sha256: string;
}

/** How an AI application's settings would change, with the credential masked. */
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

export type ConfigConsent = z.output<ReturnType<typeof consentFor>>;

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

interface AiConnection {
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

export type SettablePermission = (typeof SETTABLE_PERMISSIONS)[number];

export type ConnectionHealth =
  | 'healthy'
  | 'config-missing'
  | 'config-unreadable'
  | 'entry-missing'
  | 'credential-stale'
  | 'path-drift'
  | 'divergent-copy';

interface AiSession {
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

export interface EndedSessions {
  readonly ended: number;
  readonly failed: number;
}

export interface DoctorReport {
  readonly findings: readonly DoctorFinding[];
  readonly checkedAtIso: string;
}

interface DoctorFinding {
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

export type ActivePlan = z.output<typeof activePlan>;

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
  readonly eventType: AuditEventType;
  readonly connectionLabel: string | null;
  readonly toolName: string | null;
  readonly householdNames: readonly string[];
  readonly permissionKey: string | null;
  readonly note: string | null;
  /**
   * Set if the entry is unreadable. Only its id and time are then real, and all other members are
   * placeholders.
   */
  readonly corrupted?: true;
}
