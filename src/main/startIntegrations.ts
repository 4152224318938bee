import type { CrashLogger } from './log/crashLog.ts';
import type { IntegrationsService, LibraryService } from './optionalServices.ts';

/** Brings up the connectors to CRM services, and answers with the wait for their sealed writes. */
export function startIntegrations(
  integrations: IntegrationsService,
  library: LibraryService | null,
  logger: CrashLogger,
  userDataFolder: string,
): () => Promise<void> {
  const store = 'generated-document-receipts';
  const recordCodec = integrations.createSealedRecordCodec();
  const receipts = integrations.createPersistentGeneratedDocumentReceiptStore(
    integrations.createUserDataGeneratedDocumentPersistence(userDataFolder),
    recordCodec,
    {
      onLoadFailed: (state) => logger.log('connector-store-load-failed', { store, state }),
      onResealFailed: (stage) => logger.log('connector-store-reseal-failed', { store, stage }),
    },
  );
  integrations.bindGeneratedDocumentReceiptStore(receipts);

  const openLibrary = () => library?.liveLibraryExportSourceHandle() ?? null;
  const bridge = integrations.registerExternalIntegrationsBridge({
    recordCodec,
    logger,
    library: openLibrary,
    exportSources() {
      const live = openLibrary();
      if (!live) return null;
      // Asked for at each export: removing a firm's data puts other stores in their place.
      return integrations.createLibraryExportSourceStore({
        library: live,
        connections: integrations.defaultConnectorRecordStore(),
        documents: integrations.defaultGeneratedDocumentReceiptStore(),
        receipts: integrations.defaultProviderReceiptStore(),
      });
    },
  });
  return () => bridge.whenIdle();
}
