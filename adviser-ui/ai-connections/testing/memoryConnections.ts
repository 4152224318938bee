import type {
  AiClient,
  ConfigPreview,
  ConnectionsView,
  FirmUnlockState,
  ManualSetup,
} from '#window-bridge/aiConnectionsApi.ts';
import type { AiConnection, AiSession, DoctorFinding } from '../connectionTexts.ts';
import type { AiConnectionsApi } from '../useAiConnections.ts';

export const LOCKED: FirmUnlockState = {
  unlocked: false,
  unlockedAtIso: null,
  unlockedByAccount: null,
  unrecordedGovernanceEvents: 0,
};

export const connectionTo = (label: string, more: Partial<AiConnection> = {}): AiConnection => ({
  id: label,
  label,
  kind: 'issued',
  createdAtIso: '2026-03-04T10:00:00.000Z',
  permissions: {
    allowCalculations: true,
    allowActivePlanRead: false,
    allowLibraryRead: false,
    allowLibraryWrite: false,
  },
  configWrittenTo: true,
  rotation: 'config',
  health: 'healthy',
  sessions: [],
  ...more,
});

export const sessionOf = (clientName: string | null, more: Partial<AiSession> = {}): AiSession => ({
  instanceId: `${clientName} ${more.ageMs}`,
  connected: false,
  ageMs: 0,
  startedAtIso: '2026-03-04T10:00:00.000Z',
  clientName,
  clientVersion: null,
  protocolEra: 'legacy',
  mcpVersion: null,
  engineVersion: null,
  hostVersion: '0.10.0',
  ...more,
});

export const finding = (message: string, more: Partial<DoctorFinding> = {}): DoctorFinding => ({
  code: message,
  severity: 'warning',
  connectionId: null,
  message,
  repair: null,
  ...more,
});

/**
 * AI connections in memory. `api` returns what the fields hold at that moment, and tests may change
 * them.
 */
export class MemoryConnections {
  view: ConnectionsView = {
    stateStatus: 'ok',
    enabled: true,
    connections: [],
    legacySessions: [],
    orphanSessions: [],
  };
  unlock = LOCKED;
  apps = [appNamed('Claude Desktop'), appNamed('Cursor')];
  preview: ConfigPreview = {
    ok: true,
    targetPath: '/home/jean/claude.json',
    action: 'create',
    maskedAfterText: '{ "ZQ_MCP_CREDENTIAL": "••••••••" }',
    fingerprint: { mtimeMs: 1, size: 2, sha256: 'a' },
    alreadyConnected: false,
  };
  bridge: Awaited<ReturnType<AiConnectionsApi['getStatus']>>['activePlanBridge'] = {
    state: 'running',
    attempts: 1,
  };
  #credentials = 0;

  connect(connection: AiConnection): void {
    this.view = { ...this.view, connections: [...this.view.connections, connection] };
  }

  readonly api = {
    listConnections: async ({ skipDiagnosis = false } = {}) => ({
      ...this.view,
      connections: this.view.connections.map((connection) => ({
        ...connection,
        health: skipDiagnosis ? null : connection.health,
      })),
    }),
    getUnlockState: async () => this.unlock,
    getStatus: async () => this.#status(),
    detectClients: async () => this.apps,
    ensureClientConfig: async () => this.#setup(null),
    previewConnect: async () => this.preview,
    performConnect: async (id) => {
      this.connect(connectionTo(id));
      const targetPath = '/home/jean/claude.json';
      return { ok: true, connectionId: id, targetPath, backupPath: null, status: 'connected' };
    },
    generateManualConnection: async () => {
      if (this.#credentials === 0) this.connect(connectionTo('Manual connection'));
      this.#credentials += 1;
      return this.#setup(`manual.${this.#credentials}`);
    },
    onGovernanceRecordFailed: () => () => {},
  } satisfies Partial<AiConnectionsApi>;

  #status() {
    return { configPath: null, packaged: false, activePlanBridge: this.bridge };
  }

  #setup(credential: string | null): ManualSetup {
    return {
      command: 'node',
      args: [],
      configPath: '/mcp/mcp.json',
      configJson: `{ "credential": "${credential}" }\n`,
      codexToml: `credential = "${credential}"\n`,
      hasConnection: this.#credentials > 0,
      mergeHints: ['Restart the app afterwards.'],
      mcpFlag: '--mcp-backend',
      cliPath: 'node',
      ...(credential !== null && { credential }),
    };
  }
}

/** An app found on the computer. `performConnect` gives its connection the same name and id. */
function appNamed(displayName: string): AiClient {
  return {
    id: displayName,
    displayName,
    format: 'json',
    autoWritable: true,
    restartHint: `Restart ${displayName} to finish.`,
    candidates: [],
    detected: true,
    existingPaths: [],
  };
}
