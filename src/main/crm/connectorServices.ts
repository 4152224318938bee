import { randomUUID } from 'node:crypto';
import type { ConnectorStoreState } from '#window-bridge/integrationsApi.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import { type ConnectorRegistry, createBoundConnectorRegistry } from './connectorRegistry.ts';
import { createConnectorRunner } from './connectorRunner.ts';
import {
  type ConnectorStores,
  combinedStoreState,
  type StoreIssue,
  storeIssuesOf,
} from './connectorStores.ts';
import { CredentialMutations } from './credentialMutations.ts';
import type { ConnectionPlace } from './healthHistoryRows.ts';
import { createLibraryExportSourceStore } from './libraryExportSource.ts';
import { connectorMutationGate } from './mutationGate.ts';
import type { RecordReaders } from './recordState.ts';
import { waitForMs } from './retryPolicy.ts';
import { recordStagingSink, recordStatePort } from './runPorts.ts';
import { type ConnectorRunService, createConnectorRunService } from './runService.ts';
import { createStoreReconciliation, type StoreReconciliation } from './storeReconciliation.ts';

export interface ConnectorSurroundings {
  readonly log: LogCrashEvent;
  /** The library that is open now. */
  library(): LibraryStore | null;
  /** Settles when the library has opened, or will not. */
  readonly whenLibraryStarted: Promise<unknown>;
}

/** The stores of connections, with all that works on them. */
export interface ConnectorServices extends ConnectorStores, ConnectorSurroundings {
  readonly registry: ConnectorRegistry;
  readonly runs: ConnectorRunService;
  readonly mutations: CredentialMutations;
  readonly reconciliation: StoreReconciliation;
}

export function createConnectorServices(
  stores: ConnectorStores,
  surroundings: ConnectorSurroundings,
): ConnectorServices {
  const { credentials, health, records, receipts, documents } = stores;
  const { log, library, whenLibraryStarted } = surroundings;
  const registry = createBoundConnectorRegistry(records, {
    resolveToken: (handle) => credentials.resolveToken(handle),
  });
  const mutations = new CredentialMutations();
  const runner = createConnectorRunner({
    clock: { now: () => new Date() },
    wait: waitForMs,
    resolveCredential: async (connectionId) => credentials.resolveHandle(connectionId),
    newId: randomUUID,
    state: recordStatePort(records),
    staging: recordStagingSink(records),
  });
  const runs = createConnectorRunService({
    registry,
    health,
    runner,
    records,
    exportSources() {
      const live = library();
      return (
        live &&
        createLibraryExportSourceStore({ library: live, connections: records, documents, receipts })
      );
    },
    whenLibraryStartupSettled: () => whenLibraryStarted,
    waitForStores: () => Promise.all([records.whenLoaded(), documents.whenLoaded()]),
    storesReady: (direction) =>
      records.recordStoreState() === 'ok' &&
      (direction !== 'export' || documents.receiptStoreState() === 'ok'),
    // One that was removed while it waited must not leave a history.
    authorizeAttempt: (connection) =>
      connectorMutationGate(connection, registry) ??
      (isKnownConnection(stores, connection) ? null : { ok: false, reason: 'invalid_input' }),
  });
  const reconciliation = createStoreReconciliation(stores, mutations, log);
  return { ...stores, ...surroundings, registry, runs, mutations, reconciliation };
}

export function isKnownConnection(
  { health, records }: Pick<ConnectorStores, 'health' | 'records'>,
  { connectorId, connectionId }: ConnectionPlace,
  view: Pick<RecordReaders, 'getConnection'> = records,
): boolean {
  const isRecorded = view.getConnection(connectionId)?.connectorId === connectorId;
  return isRecorded || health.get(connectorId, connectionId) !== null;
}

/** What is wrong with the stores, after another try to put it right. */
export async function reconciledStoreState(services: ConnectorServices): Promise<{
  readonly state: ConnectorStoreState;
  readonly issues: readonly StoreIssue[];
}> {
  const { reconciliation } = services;
  await reconciliation.reconcile();
  const issues = storeIssuesOf(services);
  const unfinished = reconciliation.issue();
  if (unfinished && !issues.some(({ file }) => file === unfinished.file)) issues.push(unfinished);
  return { state: combinedStoreState(issues), issues };
}
