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
import { type ActivePlanSupervisor, createActivePlanSupervisor } from './activePlanSupervisor.ts';
import type { AiConnectionsContext } from './aiConnectionsContext.ts';
import { resetConnectorState, revokeConnection, setConnectorEnabled } from './connections.ts';
import {
  type ConnectorState,
  changeableConnectorState,
  writeConnectorState,
} from './connectorState.ts';
import { createConsentDialog } from './consentDialog.ts';
import { endAllSessions, endRefusedSessions } from './toolHostSessions.ts';

// Loaded on first use: the window should not wait for modules that only its settings need.
const loadApplications = () => import('./aiApplications.ts');
const loadConnect = () => import('./connectApplication.ts');
const loadRepair = () => import('./repairConnection.ts');
const loadManual = () => import('./manualConnection.ts');
const loadDetails = () => import('./connectionDetails.ts');
const loadDoctor = () => import('./connectionDoctor.ts');

/** The AI connections of this process. Answers the window and the tool hosts. */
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
    ensureMcpClientConfig: async () => (await loadManual()).manualSetup(context),
    generateManualConnection: async () => (await loadManual()).generateManualConnection(context),
    getMcpStatus: async () => (await loadManual()).getMcpStatus(context),
    detectInstalledClients: async () => (await loadApplications()).detectClients(),
    previewClientConnect: async (clientId) =>
      (await loadConnect()).previewClientConnect(context, clientId),
    performClientConnect: async (clientId, consent) =>
      (await loadConnect()).performClientConnect(context, clientId, consent),
    previewClientRepair: async (connectionId) =>
      (await loadRepair()).previewClientRepair(context, connectionId),
    performClientRepair: async (connectionId, consent) =>
      (await loadRepair()).performClientRepair(context, connectionId, consent),
    listConnectionDetails: async (options) =>
      (await loadDetails()).listConnectionDetails(context, options),
    setConnectionPermission: async (connectionId, key, value) =>
      (await loadDetails()).setConnectionPermission(context, connectionId, key, value),
    runConnectorDoctor: async () => (await loadDoctor()).runConnectorDoctor(context),

    connectorState,
    setLibrary(given) {
      library = given;
    },
    startActivePlanBridge(log, whenWindowIsThere) {
      supervisor = createActivePlanSupervisor({
        async start(onRuntimeError) {
          await whenWindowIsThere;
          const { startActivePlanIpcHost } = await import('./activePlanServer.ts');
          return startActivePlanIpcHost(userDataFolder, planner, {
            onRuntimeError,
            onEndpointWriteFallback: () => log('active-plan-endpoint-rename-fallback'),
          });
        },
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
      // The ledger records who has agreed, so an adviser must be known.
      if (!adviser) return { ok: false, error: 'NOT_ATTESTED' };
      const account = adviser.displayName;
      return performFirmUnlock(ledger, connectorState, { attested, account });
    },
    revokeMcpFirmUnlock: async () => revokeFirmUnlock(await startedLedger(), connectorState),
    listMcpAuditLedger: async () => listAuditLedger(await startedLedger()),
  };
}
