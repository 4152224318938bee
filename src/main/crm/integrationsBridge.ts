import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { MessageSender, Messages } from '#platform/messages.ts';
import type { Handlers } from '#window-bridge/channelTable.ts';
import { integrationChannels } from '#window-bridge/integrationsApi.ts';
import { handleTrusted } from '../ipc/trusted.ts';
import type { OsKeyProtection } from '../keys/osKeyProtection.ts';
import type { IntegrationsService } from '../optionalServices.ts';
import type { OpenConnections } from './openConnections.ts';

type Surrounding = 'application' | 'keyStore' | 'messages';

/** Creates the service for connections with CRMs, which also handles the window's requests. */
export function createIntegrationsService(
  { application, keyStore, messages }: Pick<DesktopPlatform, Surrounding>,
  keyProtection: Pick<OsKeyProtection, 'ensureOsKeyProtection'>,
): IntegrationsService {
  const codec = { keyStore, ensureOsKeyProtection: () => keyProtection.ensureOsKeyProtection() };
  const opened = Promise.withResolvers<OpenConnections>();
  /** Null until the stores are open. */
  let live: OpenConnections | null = null;

  return {
    registerExternalIntegrationsBridge(surroundings) {
      opened.resolve(
        surroundings.whenWindowIsThere.then(async () => {
          const { openConnections } = await import('./openConnections.ts');
          live = await openConnections(application.userDataFolder, codec, surroundings);
          return live;
        }),
      );
      answerOnceOpen(messages, opened.promise);
      return {
        async whenIdle() {
          const { records, documents } = (await opened.promise).services;
          await Promise.all([records.whenIdle(), documents.whenIdle()]);
        },
      };
    },

    async noteSavedPackage(saved) {
      await (await opened.promise).noteSavedPackage(saved);
    },
    async hasConnections(clientId) {
      const { records } = (await opened.promise).services;
      await records.whenLoaded();
      const connections = records.listConnections();
      return connections.some((row) => clientId === null || row.clientId === clientId);
    },
    async removeClient(clientId) {
      return (await opened.promise).removeClient(clientId);
    },
    async endSyncs() {
      const { runs } = (await opened.promise).services;
      await runs.stop();
    },
    resetForOffboarding() {
      live?.services.mutations.cancel(() => true);
      live?.services.health.resetForOffboarding();
      live?.services.records.resetForOffboarding();
    },
  };
}

function answerOnceOpen(messages: Messages, opened: Promise<OpenConnections>): void {
  const whenReady = opened.then(async ({ services, operations }) => {
    await services.reconciliation.reconcile();
    return operations as Readonly<Record<string, Operation>>;
  });
  const handlers = Object.keys(integrationChannels).map((name) => [
    name,
    async (_sender: MessageSender, ...values: readonly unknown[]) =>
      (await whenReady)[name]?.(...values),
  ]);
  handleTrusted(
    messages,
    integrationChannels,
    Object.fromEntries(handlers) as Handlers<typeof integrationChannels, MessageSender>,
    { primaryOnly: ['setCredential', 'revokeCredential'] },
  );
}

type Operation = (...values: readonly unknown[]) => unknown;
