import type { ConnectionHealth } from '#window-bridge/connectorHealth.ts';
import type { ConnectorStoreState } from '#window-bridge/integrationsApi.ts';
import type { ConnectorHealthHistoryRecord, ConnectorRunRecord } from './healthHistoryRows.ts';

/** Works at once, and throws where a change can't be kept. Changes answer with the health after them. */
export interface ConnectorHealthHistoryStore {
  /** By connector, then by connection. */
  list(): ConnectorHealthHistoryRecord[];
  get(connectorId: string, connectionId: string): ConnectorHealthHistoryRecord | null;
  project(connectorId: string, connectionId: string): ConnectionHealth | null;
  listProjected(): ConnectionHealth[];

  beginRun(run: BegunRun): ConnectionHealth;
  finishRun(run: FinishedRun): ConnectionHealth;
  /** Its token has been stored. */
  markConfigured(connectorId: string, connectionId: string): ConnectionHealth;
  /** There is a token, and nothing else is known. */
  markUnknown(connectorId: string, connectionId: string): ConnectionHealth;
  /** Its token is gone. */
  markRevoked(connectorId: string, connectionId: string): ConnectionHealth;

  document(): ConnectorHealthHistoryDocument;
  warnings(): HealthHistoryWarning[];
  healthStoreState(): ConnectorStoreState;
  clear(): void;
  /** Forgets everything. The file is left to the caller. */
  resetForOffboarding(): void;
}

interface RunPlace {
  readonly connectorId: string;
  readonly connectionId: string;
}

export type BegunRun = RunPlace &
  Pick<ConnectorRunRecord, 'attemptId' | 'direction' | 'requestedGroups'>;

export type FinishedRun = RunPlace & Omit<ConnectorRunRecord, 'finishedAtIso'>;

export interface ConnectorHealthHistoryDocument {
  readonly schema: string;
  readonly schemaVersion: number;
  readonly connections: readonly ConnectorHealthHistoryRecord[];
}

export interface HealthHistoryWarning {
  readonly code: 'unreadable' | 'malformed-row';
}
