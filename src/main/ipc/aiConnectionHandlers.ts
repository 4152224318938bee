/*
 * Connects the window's channels for AI connections to the operations that carry them out. A
 * request comes in through handleTrusted, which gets the channel table together with the handlers.
 * The handler drops the sender, calls the matching operation and returns its result as the answer.
 * No state is kept here. The result types come from the channel table, so the operations cannot
 * silently drift away from what the window expects.
 */
import type { MessageSender, Messages } from '#platform/messages.ts';
import {
  type ActivePlan,
  aiConnectionChannels,
  type ConfigConsent,
  type SettablePermission,
} from '#window-bridge/aiConnectionsApi.ts';
import type { Handlers } from '#window-bridge/channelTable.ts';
import { handleTrusted } from './trusted.ts';

type ConnectionHandlers = Handlers<typeof aiConnectionChannels, MessageSender>;
/**
 * What the handler of one channel returns. Operations declare their results through it, so
 * changing the answer of a channel in the table makes an operation that no longer fits fail the
 * type check.
 */
type Answer<Method extends keyof ConnectionHandlers> = ReturnType<ConnectionHandlers[Method]>;

/** Carries out what the window asks of the AI connections. The arguments have been checked. */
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
  /**
   * Serves the channels enable and disable alike, so the answers of these two must stay
   * compatible.
   */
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
  // The operations are called on their object and not handed over as bare functions, so an
  // implementation may rely on its own instance.
  const handlers: ConnectionHandlers = {
    ensureClientConfig: () => operations.ensureMcpClientConfig(),
    generateManualConnection: () => operations.generateManualConnection(),
    getStatus: () => operations.getMcpStatus(),
    detectClients: () => operations.detectInstalledClients(),

    previewConnect: (_sender, clientId) => operations.previewClientConnect(clientId),
    performConnect: (_sender, clientId, consent) =>
      operations.performClientConnect(clientId, consent),
    previewRepair: (_sender, connectionId) => operations.previewClientRepair(connectionId),
    performRepair: (_sender, connectionId, consent) =>
      operations.performClientRepair(connectionId, consent),

    // The retry returns nothing, so the answer is the status read after it. Read before, it would
    // describe the state from before the retry.
    retryActivePlanBridge() {
      operations.retryActivePlanBridge();
      return operations.getMcpStatus();
    },
    // Options left out and options without the field both give false, so the diagnosis is skipped
    // only on request. The operation requires the field, which is why the default is filled in
    // here.
    listConnections: (_sender, { skipDiagnosis = false } = {}) =>
      operations.listConnectionDetails({ skipDiagnosis }),
    setPermission: (_sender, connectionId, key, value) =>
      operations.setConnectionPermission(connectionId, key, value),
    revokeConnection: (_sender, connectionId) => operations.revokeConnectorConnection(connectionId),
    enable: () => operations.setMcpConnectorEnabled(true),
    disable: () => operations.setMcpConnectorEnabled(false),
    endSessions: () => operations.endMcpSessions(),
    runDoctor: () => operations.runConnectorDoctor(),
    resetState: () => operations.resetMcpConnectorState(),

    setActivePlan: (_sender, plan) => operations.setActivePlanRef(plan),
    clearActivePlan: () => operations.clearActivePlan(),

    getUnlockState: () => operations.getMcpFirmUnlockState(),
    performUnlock: (_sender, input) => operations.performMcpFirmUnlock(input),
    revokeUnlock: () => operations.revokeMcpFirmUnlock(),
    listLedger: () => operations.listMcpAuditLedger(),
  };
  // The list takes the names of channel methods, not of operations: performUnlock, not
  // performMcpFirmUnlock. A call to one of these from a window other than the primary one is
  // rejected. A new method that needs the same limit has to be added here, since the handlers
  // ignore the sender. Reading the unlock state with getUnlockState is not limited this way.
  handleTrusted(messages, aiConnectionChannels, handlers, {
    primaryOnly: ['generateManualConnection', 'resetState', 'performUnlock', 'revokeUnlock'],
  });
}
