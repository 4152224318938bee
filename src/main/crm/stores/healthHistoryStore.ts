import type { ConnectionHealth } from '#window-bridge/connectorHealth.ts';
import type { ConnectorStoreState } from '#window-bridge/integrationsApi.ts';
import type { Clock } from '../retryPolicy.ts';
import { isSafeConnectorConnectionId } from '../safeConnectorId.ts';
import {
  emptyRecord,
  projectHealth,
  withBegunRun,
  withFinishedRun,
  withState,
} from './connectionHealth.ts';
import {
  CONNECTOR_HEALTH_HISTORY_SCHEMA,
  CONNECTOR_HEALTH_HISTORY_VERSION,
  parseHealthHistoryDocument,
  recoverInterruptedConnection,
} from './healthHistoryDocument.ts';
import { dropOldestRuns, pruneConnection } from './healthHistoryPruning.ts';
import type {
  BegunRun,
  ConnectionPlace,
  ConnectorHealthHistoryRecord,
  FinishedRun,
} from './healthHistoryRows.ts';
import { destroyStoredFile, integrationFile } from './integrationFiles.ts';
import { storedText, type TextPersistence } from './storedText.ts';

/**
 * All operations are synchronous. `beginRun`, `finishRun` and those named `mark…` return the
 * connection's new health, and throw if it cannot be stored.
 */
export interface ConnectorHealthHistoryStore {
  /** Sorted by connector, then by connection. */
  list(): ConnectorHealthHistoryRecord[];
  get(connectorId: string, connectionId: string): ConnectorHealthHistoryRecord | null;
  project(connectorId: string, connectionId: string): ConnectionHealth | null;
  listProjected(): ConnectionHealth[];

  beginRun(run: BegunRun): ConnectionHealth;
  finishRun(run: FinishedRun): ConnectionHealth;
  /** Records that the connection's token was stored. */
  markConfigured(connectorId: string, connectionId: string): ConnectionHealth;
  /** Records that a token was found for a connection without a history. */
  markUnknown(connectorId: string, connectionId: string): ConnectionHealth;
  /**
   * Records that the connection's token is gone. Stores nothing about a connection without a
   * history.
   */
  markRevoked(connectorId: string, connectionId: string): ConnectionHealth;

  document(): ConnectorHealthHistoryDocument;
  warnings(): HealthHistoryWarning[];
  healthStoreState(): ConnectorStoreState;
  /** Deletes the history of a connection. */
  forgetConnection(connectionId: string): void;
  clear(): void;
  /** Forgets everything. The caller has to delete the file. */
  resetForOffboarding(): void;
}

export interface ConnectorHealthHistoryDocument {
  readonly schema: string;
  readonly schemaVersion: number;
  readonly connections: readonly ConnectorHealthHistoryRecord[];
}

export interface HealthHistoryWarning {
  readonly code: 'unreadable' | 'malformed-row';
}

/**
 * The limit is a choice: each change writes the whole file, and the program waits for that. The
 * text is ASCII, so this is also the limit in bytes.
 */
export const MAX_HEALTH_HISTORY_CHARS = 2_000_000;

export function createPersistentConnectorHealthHistoryStore(
  persistence: TextPersistence,
  clock: Clock = { now: () => new Date() },
): ConnectorHealthHistoryStore {
  let { records, warnings } = loadHistory(persistence, clock.now().toISOString());

  /** Derives a connection's next record from the previous one, and stores it if it differs. */
  function change(
    place: ConnectionPlace,
    next: (prior: ConnectorHealthHistoryRecord, atIso: string) => ConnectorHealthHistoryRecord,
  ): ConnectionHealth {
    requireSafeIds(place);
    const atIso = clock.now().toISOString();
    const prior = records.get(keyOfPlace(place)) ?? emptyRecord(place, atIso);
    const record = next(prior, atIso);
    if (record !== prior) write([...records.values(), pruneConnection(record)]);
    return projectHealth(record);
  }

  function write(changed: readonly ConnectorHealthHistoryRecord[]): void {
    if (warnings.some(({ code }) => code === 'unreadable')) {
      throw new Error('health-history-unreadable');
    }
    const { kept, text } = fitted(byConnection(changed));
    persistence.write(text);
    records = kept;
  }

  function changeRun<Run extends BegunRun>(
    run: Run,
    next: (
      prior: ConnectorHealthHistoryRecord,
      run: Run,
      atIso: string,
    ) => ConnectorHealthHistoryRecord,
  ): ConnectionHealth {
    if (!isSafeConnectorConnectionId(run.attemptId)) throw new Error('invalid-attempt-id');
    return change(run, (prior, atIso) => next(prior, run, atIso));
  }

  const get = (connectorId: string, connectionId: string) =>
    records.get(keyOfPlace({ connectorId, connectionId })) ?? null;

  function reset(): void {
    records = new Map();
    warnings = [];
  }

  return {
    list: () => inOrder(records),
    get,
    project(connectorId, connectionId) {
      const record = get(connectorId, connectionId);
      return record && projectHealth(record);
    },
    listProjected: () => inOrder(records).map(projectHealth),

    beginRun: (run) => changeRun(run, withBegunRun),
    finishRun: (run) => changeRun(run, withFinishedRun),
    markConfigured: (connectorId, connectionId) =>
      change({ connectorId, connectionId }, (prior, atIso) => withState(prior, 'ready', atIso)),
    markUnknown: (connectorId, connectionId) =>
      change({ connectorId, connectionId }, (prior, atIso) => {
        const isKnown = prior.current.state !== 'not-configured' && prior.runs.length > 0;
        return isKnown ? prior : withState(prior, 'unknown', atIso);
      }),
    markRevoked(connectorId, connectionId) {
      const place = { connectorId, connectionId };
      const revoked = (prior: ConnectorHealthHistoryRecord, atIso: string) =>
        withState(prior, 'revoked', atIso);
      if (get(connectorId, connectionId)) return change(place, revoked);
      requireSafeIds(place);
      const atIso = clock.now().toISOString();
      return projectHealth(revoked(emptyRecord(place, atIso), atIso));
    },

    document: () => documentOf(records),
    warnings: () => [...warnings],
    healthStoreState: () => stateAfter(warnings),
    forgetConnection(connectionId) {
      const others = inOrder(records).filter((record) => record.connectionId !== connectionId);
      if (others.length < records.size) write(others);
    },
    clear: reset,
    resetForOffboarding: reset,
  };
}

type Records = ReadonlyMap<string, ConnectorHealthHistoryRecord>;

function loadHistory(
  persistence: TextPersistence,
  atIso: string,
): { records: Records; warnings: HealthHistoryWarning[] } {
  const stored = persistence.read();
  if (stored.status === 'missing') return { records: new Map(), warnings: [] };
  if (stored.status === 'unreadable' || stored.text.length > MAX_HEALTH_HISTORY_CHARS) {
    return { records: new Map(), warnings: [{ code: 'unreadable' }] };
  }
  // A document of another kind counts as one damaged row.
  const rows = parseHealthHistoryDocument(stored.text) ?? [null];
  const read = rows.filter((row) => row !== null);
  return {
    records: byConnection(
      read.map((row) => pruneConnection(recoverInterruptedConnection(row, atIso))),
    ),
    warnings: Array.from({ length: rows.length - read.length }, () => ({ code: 'malformed-row' })),
  };
}

/** Of two records of one connection the later one counts. */
function byConnection(records: readonly ConnectorHealthHistoryRecord[]): Records {
  return new Map(records.map((record) => [keyOfPlace(record), record]));
}

export const keyOfPlace = ({ connectorId, connectionId }: ConnectionPlace) =>
  `${connectorId} ${connectionId}`;

function requireSafeIds({ connectorId, connectionId }: ConnectionPlace): void {
  if (![connectorId, connectionId].every(isSafeConnectorConnectionId)) {
    throw new Error('invalid-connection-id');
  }
}

/** Drops the oldest runs until the text is short enough. */
function fitted(records: Records): { readonly kept: Records; readonly text: string } {
  const text = JSON.stringify(documentOf(records));
  if (text.length <= MAX_HEALTH_HISTORY_CHARS) return { kept: records, text };
  const rows = [...records.values()];
  if (rows.every(({ runs }) => runs.length === 0)) throw new Error('health-history-too-large');
  return fitted(byConnection(dropOldestRuns(rows)));
}

function documentOf(records: Records): ConnectorHealthHistoryDocument {
  return {
    schema: CONNECTOR_HEALTH_HISTORY_SCHEMA,
    schemaVersion: CONNECTOR_HEALTH_HISTORY_VERSION,
    connections: inOrder(records),
  };
}

/**
 * Sorts by connector, then by connection. Sorting the joined keys does this, because the space
 * between the two ids comes before every character that an id may contain.
 */
function inOrder(records: Records): ConnectorHealthHistoryRecord[] {
  return [...records.keys()].sort().flatMap((key) => records.get(key) ?? []);
}

function stateAfter(warnings: readonly HealthHistoryWarning[]): ConnectorStoreState {
  if (warnings.some(({ code }) => code === 'unreadable')) return 'unreadable';
  return warnings.length > 0 ? 'malformed' : 'ok';
}

export function createUserDataHealthHistoryPersistence(userDataDir: string): TextPersistence {
  return storedText(historyFile(userDataDir), MAX_HEALTH_HISTORY_CHARS);
}

/** Deletes the file, and returns whether it is gone. */
export function destroyStoredConnectorHealthHistory(userDataDir: string): { readonly ok: boolean } {
  return destroyStoredFile(historyFile(userDataDir));
}

const historyFile = (userDataDir: string) =>
  integrationFile(userDataDir, 'run-health-history.json');
