import type { Messages } from '#platform/messages.ts';
import type {
  ActivePlan,
  AiConnectionsApi,
  ConfigConsent,
  FileFingerprint,
  SettablePermission,
} from '#window-bridge/aiConnectionsApi.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/channels.ts';
import { optionsOf } from './optionsOf.ts';
import { type Handlers, handleTrusted } from './trusted.ts';

type ConnectionHandlers = Handlers<AiConnectionsApi>;
type Answer<Method extends keyof ConnectionHandlers> = ReturnType<ConnectionHandlers[Method]>;

/** What the AI connections do for the window, once its arguments have been checked. */
export interface AiConnectionOperations {
  ensureMcpClientConfig(): Answer<'ensureClientConfig'>;
  generateManualConnection(): Answer<'generateManualConnection'>;
  getMcpStatus(): Answer<'getStatus'>;
  detectInstalledClients(): Answer<'detectClients'>;
  previewClientConnect(clientId: string): Answer<'previewConnect'>;
  performClientConnect(clientId: string, consent: ConfigConsent): Answer<'performConnect'>;
  previewClientRepair(connectionId: string): Answer<'previewRepair'>;
  performClientRepair(connectionId: string, consent: ConfigConsent): Answer<'performRepair'>;
  retryActivePlanBridge(): void;
  listConnectionDetails(options: { readonly skipDiagnosis: boolean }): Answer<'listConnections'>;
  setConnectionPermission(
    connectionId: string,
    key: SettablePermission,
    value: boolean,
  ): Answer<'setPermission'>;
  revokeConnectorConnection(connectionId: string): Answer<'revokeConnection'>;
  setMcpConnectorEnabled(enabled: boolean): Answer<'enable'>;
  endMcpSessions(): Answer<'endSessions'>;
  runConnectorDoctor(): Answer<'runDoctor'>;
  resetMcpConnectorState(): Answer<'resetState'>;
  setActivePlanRef(plan: ActivePlan): void;
  clearActivePlan(): void;
  getMcpFirmUnlockState(): Answer<'getUnlockState'>;
  performMcpFirmUnlock(input: { readonly attested: boolean }): Answer<'performUnlock'>;
  revokeMcpFirmUnlock(): Answer<'revokeUnlock'>;
  listMcpAuditLedger(): Answer<'listLedger'>;
}

export function registerAiConnectionHandlers(
  messages: Messages,
  operations: AiConnectionOperations,
): void {
  const handlers: ConnectionHandlers = {
    ensureClientConfig: () => operations.ensureMcpClientConfig(),
    generateManualConnection: () => operations.generateManualConnection(),
    getStatus: () => operations.getMcpStatus(),
    detectClients: () => operations.detectInstalledClients(),

    previewConnect: (_sender, clientId) =>
      operations.previewClientConnect(textOf('previewConnect', clientId)),
    performConnect: (_sender, clientId, input) =>
      operations.performClientConnect(
        textOf('performConnect', clientId),
        consentOf('performConnect', input),
      ),
    previewRepair: (_sender, connectionId) =>
      operations.previewClientRepair(textOf('previewRepair', connectionId)),
    performRepair: (_sender, connectionId, input) =>
      operations.performClientRepair(
        textOf('performRepair', connectionId),
        consentOf('performRepair', input),
      ),

    retryActivePlanBridge() {
      operations.retryActivePlanBridge();
      return operations.getMcpStatus();
    },
    listConnections(_sender, options) {
      const { skipDiagnosis = false } = optionsOf(options);
      if (typeof skipDiagnosis !== 'boolean') throw invalidInput('listConnections');
      return operations.listConnectionDetails({ skipDiagnosis });
    },
    setPermission(_sender, connectionId, key, value) {
      const id = textOf('setPermission', connectionId);
      if (!isSettablePermission(key) || typeof value !== 'boolean') {
        throw invalidInput('setPermission');
      }
      return operations.setConnectionPermission(id, key, value);
    },
    revokeConnection: (_sender, connectionId) =>
      operations.revokeConnectorConnection(textOf('revokeConnection', connectionId)),
    enable: () => operations.setMcpConnectorEnabled(true),
    disable: () => operations.setMcpConnectorEnabled(false),
    endSessions: () => operations.endMcpSessions(),
    runDoctor: () => operations.runConnectorDoctor(),
    resetState: () => operations.resetMcpConnectorState(),

    setActivePlan(_sender, input) {
      const { planId, name } = optionsOf(input);
      if (typeof planId !== 'string' || planId.trim() === '') throw invalidInput('setActivePlan');
      operations.setActivePlanRef(typeof name === 'string' ? { planId, name } : { planId });
    },
    clearActivePlan: () => operations.clearActivePlan(),

    getUnlockState: () => operations.getMcpFirmUnlockState(),
    performUnlock: (_sender, input) =>
      operations.performMcpFirmUnlock({ attested: isAttested(input) }),
    revokeUnlock: () => operations.revokeMcpFirmUnlock(),
    listLedger: () => operations.listMcpAuditLedger(),
  };
  handleTrusted(messages, DESKTOP_CHANNELS.mcp, handlers, {
    primaryOnly: ['generateManualConnection', 'resetState', 'performUnlock', 'revokeUnlock'],
  });
}

function textOf(method: string, value: unknown): string {
  if (typeof value !== 'string') throw invalidInput(method);
  return value;
}

function invalidInput(method: string): Error {
  return new Error(`desktop.mcp.${method}: invalid input`);
}

function consentOf(method: string, input: unknown): ConfigConsent {
  if (typeof input !== 'object' || input === null) throw invalidInput(method);
  const { expectedFingerprint } = optionsOf(input);
  return {
    attested: isAttested(input),
    expectedFingerprint: parseFingerprint(method, expectedFingerprint),
  };
}

/** Only a plain yes is one. */
function isAttested(input: unknown): boolean {
  return optionsOf(input)['attested'] === true;
}

function parseFingerprint(method: string, value: unknown): FileFingerprint | null {
  if (value === undefined || value === null) return null;
  const { mtimeMs, size, sha256 } = optionsOf(value);
  if (typeof mtimeMs !== 'number' || typeof size !== 'number' || typeof sha256 !== 'string') {
    throw new Error(`desktop.mcp.${method}: malformed expectedFingerprint`);
  }
  return { mtimeMs, size, sha256 };
}

function isSettablePermission(key: unknown): key is SettablePermission {
  return key === 'allowActivePlanRead' || key === 'allowLibraryRead';
}
