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
import { handleTrusted } from './trusted.ts';

type Answer<Method extends keyof AiConnectionsApi> = AiConnectionsApi[Method] extends (
  ...values: never[]
) => Promise<infer Value>
  ? Value | Promise<Value>
  : never;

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
  const primaryOnly = { primaryOnly: true };
  const answer = (
    channel: string,
    handler: (...values: readonly unknown[]) => unknown,
    options?: typeof primaryOnly,
  ) => handleTrusted(messages, channel, (_sender, ...values) => handler(...values), options);

  answer(DESKTOP_CHANNELS.mcpEnsureClientConfig, () => operations.ensureMcpClientConfig());
  answer(
    DESKTOP_CHANNELS.mcpGenerateManualConnection,
    () => operations.generateManualConnection(),
    primaryOnly,
  );
  answer(DESKTOP_CHANNELS.mcpGetStatus, () => operations.getMcpStatus());
  answer(DESKTOP_CHANNELS.mcpDetectClients, () => operations.detectInstalledClients());

  answer(DESKTOP_CHANNELS.mcpPreviewConnect, (clientId) =>
    operations.previewClientConnect(textOf('previewConnect', clientId)),
  );
  answer(DESKTOP_CHANNELS.mcpPerformConnect, (clientId, input) =>
    operations.performClientConnect(
      textOf('performConnect', clientId),
      consentOf('performConnect', input),
    ),
  );
  answer(DESKTOP_CHANNELS.mcpPreviewRepair, (connectionId) =>
    operations.previewClientRepair(textOf('previewRepair', connectionId)),
  );
  answer(DESKTOP_CHANNELS.mcpPerformRepair, (connectionId, input) =>
    operations.performClientRepair(
      textOf('performRepair', connectionId),
      consentOf('performRepair', input),
    ),
  );

  answer(DESKTOP_CHANNELS.mcpRetryActivePlanBridge, () => {
    operations.retryActivePlanBridge();
    return operations.getMcpStatus();
  });
  answer(DESKTOP_CHANNELS.mcpListConnections, (options) => {
    const { skipDiagnosis = false } = optionsOf(options);
    if (typeof skipDiagnosis !== 'boolean') throw invalidInput('listConnections');
    return operations.listConnectionDetails({ skipDiagnosis });
  });
  answer(DESKTOP_CHANNELS.mcpSetPermission, (connectionId, key, value) => {
    const id = textOf('setPermission', connectionId);
    if (!isSettablePermission(key) || typeof value !== 'boolean') {
      throw invalidInput('setPermission');
    }
    return operations.setConnectionPermission(id, key, value);
  });
  answer(DESKTOP_CHANNELS.mcpRevokeConnection, (connectionId) =>
    operations.revokeConnectorConnection(textOf('revokeConnection', connectionId)),
  );
  answer(DESKTOP_CHANNELS.mcpEnable, () => operations.setMcpConnectorEnabled(true));
  answer(DESKTOP_CHANNELS.mcpDisable, () => operations.setMcpConnectorEnabled(false));
  answer(DESKTOP_CHANNELS.mcpEndSessions, () => operations.endMcpSessions());
  answer(DESKTOP_CHANNELS.mcpRunDoctor, () => operations.runConnectorDoctor());
  answer(DESKTOP_CHANNELS.mcpResetState, () => operations.resetMcpConnectorState(), primaryOnly);

  answer(DESKTOP_CHANNELS.mcpSetActivePlan, (input) => {
    const { planId, name } = optionsOf(input);
    if (typeof planId !== 'string' || planId.trim() === '') throw invalidInput('setActivePlan');
    operations.setActivePlanRef(typeof name === 'string' ? { planId, name } : { planId });
  });
  answer(DESKTOP_CHANNELS.mcpClearActivePlan, () => operations.clearActivePlan());

  answer(DESKTOP_CHANNELS.mcpGetUnlockState, () => operations.getMcpFirmUnlockState());
  answer(
    DESKTOP_CHANNELS.mcpPerformUnlock,
    (input) => operations.performMcpFirmUnlock({ attested: isAttested(input) }),
    primaryOnly,
  );
  answer(DESKTOP_CHANNELS.mcpRevokeUnlock, () => operations.revokeMcpFirmUnlock(), primaryOnly);
  answer(DESKTOP_CHANNELS.mcpListLedger, () => operations.listMcpAuditLedger());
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
