import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { ActivePlan } from '#window-bridge/aiConnectionsApi.ts';
import {
  firmLibraryLockedInMain,
  getFirmUnlockState,
  performFirmUnlock,
  recomputeLibraryLockActive,
  revokeFirmUnlock,
} from '../auditLedger/firmUnlock.ts';
import { listAuditLedger } from '../auditLedger/governanceEvents.ts';
import type { LiveLedger } from '../auditLedger/liveLedger.ts';
import type { AiConnectionsService, LibraryForAi } from '../optionalServices.ts';
import { registerTeardown } from '../teardown.ts';
import { withinTimeLimit } from '../waiting/timeLimit.ts';
import type { ServedPlanner } from './activePlanRoutes.ts';
import { startActivePlanIpcHost } from './activePlanServer.ts';
import { type ActivePlanSupervisor, createActivePlanSupervisor } from './activePlanSupervisor.ts';
import { detectClients } from './aiApplications.ts';
import type { AiConnectionsContext } from './aiConnectionsContext.ts';
import { performClientConnect, previewClientConnect } from './connectApplication.ts';
import { listConnectionDetails, setConnectionPermission } from './connectionDetails.ts';
import { runConnectorDoctor } from './connectionDoctor.ts';
import { resetConnectorState, revokeConnection, setConnectorEnabled } from './connections.ts';
import {
  type ConnectorState,
  changeableConnectorState,
  writeConnectorState,
} from './connectorState.ts';
import { createConsentDialog } from './consentDialog.ts';
import { generateManualConnection, getMcpStatus, manualSetup } from './manualConnection.ts';
import { performClientRepair, previewClientRepair } from './repairConnection.ts';
import { endAllSessions, endRefusedSessions } from './toolHostSessions.ts';

/** The AI connections of this process: what the window asks of them, and what tool hosts ask. */
export function createAiConnectionsService({
  application: { userDataFolder },
  dialogs,
}: Pick<DesktopPlatform, 'application' | 'dialogs'>): AiConnectionsService {
  let library: LibraryForAi | null = null;
  let activePlan: ActivePlan | null = null;
  let supervisor: ActivePlanSupervisor | null = null;

  function openedLibrary(): LibraryForAi {
    if (!library) throw new Error('The AI connections were asked before they had a library');
    return library;
  }
  async function startedLedger(): Promise<LiveLedger> {
    const { whenStarted, auditLedger } = openedLibrary();
    await whenStarted;
    return auditLedger;
  }

  const planner: ServedPlanner = {
    activePlan: () => activePlan,
    hasLibraryStarted: (withinMs) =>
      withinTimeLimit(openedLibrary().whenStarted, withinMs).then(
        () => true,
        () => false,
      ),
    loadLibraryPlan: (planId) => openedLibrary().loadPlan(planId),
    saveLibraryPlan: (plan) => openedLibrary().savePlan(plan),
    isFirmLocked: () => firmLibraryLockedInMain(openedLibrary().auditLedger),
    requestConsent: createConsentDialog({ userDataFolder, dialogs, startedLedger }),
  };
  const connectorState = {
    load: () => changeableConnectorState(userDataFolder),
    write: (state: ConnectorState) => writeConnectorState(userDataFolder, state),
  };

  const context: AiConnectionsContext = {
    userDataFolder,
    startedLedger,
    activePlanBridgeStatus: () => supervisor?.status() ?? { state: 'starting', attempts: 0 },
  };

  return {
    ensureMcpClientConfig: () => manualSetup(context),
    generateManualConnection: () => generateManualConnection(context),
    getMcpStatus: () => getMcpStatus(context),
    detectInstalledClients: () => detectClients(),
    previewClientConnect: (clientId) => previewClientConnect(context, clientId),
    performClientConnect: (clientId, consent) => performClientConnect(context, clientId, consent),
    previewClientRepair: (connectionId) => previewClientRepair(context, connectionId),
    performClientRepair: (connectionId, consent) =>
      performClientRepair(context, connectionId, consent),
    listConnectionDetails: (options) => listConnectionDetails(context, options),
    setConnectionPermission: (connectionId, key, value) =>
      setConnectionPermission(context, connectionId, key, value),
    runConnectorDoctor: () => runConnectorDoctor(context),

    connectorState,
    setLibrary(given) {
      library = given;
    },
    startActivePlanBridge(log) {
      supervisor = createActivePlanSupervisor({
        start: (onRuntimeError) =>
          startActivePlanIpcHost(userDataFolder, planner, {
            onRuntimeError,
            onEndpointWriteFallback: () => log('active-plan-endpoint-rename-fallback'),
          }),
        log,
      });
      registerTeardown('active-plan-bridge', supervisor.close);
      supervisor.start();
    },
    retryActivePlanBridge: () => supervisor?.retryNow(),
    setActivePlanRef(plan) {
      activePlan = plan;
    },
    clearActivePlan() {
      activePlan = null;
    },

    revokeConnectorConnection(connectionId) {
      const revoked = revokeConnection(userDataFolder, connectionId);
      if (revoked.ok) endRefusedSessions(userDataFolder, connectionId);
      return revoked;
    },
    setMcpConnectorEnabled: (enabled) => setConnectorEnabled(userDataFolder, enabled),
    endMcpSessions: () => endAllSessions(userDataFolder),
    async resetMcpConnectorState() {
      const ledger = await startedLedger();
      const reset = resetConnectorState(userDataFolder);
      recomputeLibraryLockActive(ledger, connectorState);
      return reset;
    },

    getMcpFirmUnlockState: async () => getFirmUnlockState(await startedLedger()),
    async performMcpFirmUnlock({ attested }) {
      const ledger = await startedLedger();
      const adviser = openedLibrary().actingAdviser();
      // The ledger names who has agreed, so somebody must have.
      if (!adviser) return { ok: false, error: 'NOT_ATTESTED' };
      const account = adviser.displayName;
      return performFirmUnlock(ledger, connectorState, { attested, account });
    },
    revokeMcpFirmUnlock: async () => revokeFirmUnlock(await startedLedger(), connectorState),
    listMcpAuditLedger: async () => listAuditLedger(await startedLedger()),
  };
}
