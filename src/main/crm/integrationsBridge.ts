import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { MessageSender, Messages } from '#platform/messages.ts';
import type { Handlers, Operations } from '#window-bridge/channelTable.ts';
import { integrationChannels } from '#window-bridge/integrationsApi.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import type { OsKeyProtection } from '../keys/osKeyProtection.ts';
import type { IntegrationsService } from '../optionalServices.ts';
import { catalogView } from './catalogView.ts';
import { removeClientConnections } from './connectionRemoval.ts';
import {
  type ConnectorServices,
  createConnectorServices,
  reconciledStoreIssues,
} from './connectorServices.ts';
import { openConnectorStores } from './connectorStores.ts';
import { exportConnectorDiagnostics } from './diagnosticsExport.ts';
import { connectionData } from './handlers/connectionData.ts';
import { credentialOperations } from './handlers/credentials.ts';
import { publishedValueOperations } from './handlers/publishedValues.ts';
import { reviewerDecisionOperations } from './handlers/reviewerDecisions.ts';
import { receiptsOfPackage } from './savedPackage.ts';

type Surrounding = 'application' | 'keyStore' | 'messages';

/** The connections of this process with CRMs, and the window's way to them. */
export function createIntegrationsService(
  { application, keyStore, messages }: Pick<DesktopPlatform, Surrounding>,
  keyProtection: Pick<OsKeyProtection, 'ensureOsKeyProtection'>,
): IntegrationsService {
  const codec = { keyStore, ensureOsKeyProtection: () => keyProtection.ensureOsKeyProtection() };
  const opened = Promise.withResolvers<ConnectorServices>();
  /** Null until then. */
  let live: ConnectorServices | null = null;

  return {
    registerExternalIntegrationsBridge(surroundings) {
      opened.resolve(
        openConnectorStores(application.userDataFolder, codec, surroundings.log).then((stores) => {
          live = createConnectorServices(stores, surroundings);
          return live;
        }),
      );
      answerOnceOpen(messages, opened.promise);
      return {
        async whenIdle() {
          const { records, documents } = await opened.promise;
          await Promise.all([records.whenIdle(), documents.whenIdle()]);
        },
      };
    },

    async noteSavedPackage(saved) {
      const { documents } = await opened.promise;
      await documents.putAll(receiptsOfPackage(saved));
    },
    async hasConnections(clientId) {
      const { records } = await opened.promise;
      await records.whenLoaded();
      const connections = records.listConnections();
      return connections.some((row) => clientId === null || row.clientId === clientId);
    },
    async removeClient(clientId) {
      return removeClientConnections(await opened.promise, clientId);
    },
    async endSyncs() {
      const { runs } = await opened.promise;
      await runs.stop();
    },
    resetForOffboarding() {
      live?.mutations.cancel(() => true);
      live?.health.resetForOffboarding();
      live?.records.resetForOffboarding();
    },
  };
}

function answerOnceOpen(messages: Messages, opened: Promise<ConnectorServices>): void {
  const operations = opened.then(async (services) => {
    await services.reconciliation.reconcile();
    return operationsOn(services) as Readonly<Record<string, Operation>>;
  });
  const handlers = Object.keys(integrationChannels).map((name) => [
    name,
    async (_sender: MessageSender, ...values: readonly unknown[]) =>
      (await operations)[name]?.(...values),
  ]);
  handleTrusted(
    messages,
    integrationChannels,
    Object.fromEntries(handlers) as Handlers<typeof integrationChannels, MessageSender>,
    { primaryOnly: ['setCredential', 'revokeCredential'] },
  );
}

type Operation = (...values: readonly unknown[]) => unknown;

function operationsOn(services: ConnectorServices): Operations<typeof integrationChannels> {
  return {
    getCatalog: () => catalogView(services),
    async getDiagnosticsExport() {
      const issues = await reconciledStoreIssues(services);
      return exportConnectorDiagnostics(services.health, issues, new Date().toISOString());
    },
    ...credentialOperations(services),
    async retry(connection) {
      // Ahead of the sync, which would wait for a start that may have to end it first.
      await services.whenLibraryStarted;
      return services.runs.retry(connection);
    },
    listStaged: (connection) => connectionData(services, connection),
    ...reviewerDecisionOperations(services),
    ...publishedValueOperations(services),
  };
}
