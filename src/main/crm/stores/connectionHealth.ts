import type {
  ActionableError,
  ConnectionHealth,
  GroupHealth,
  HealthState,
} from '#window-bridge/connectorHealth.ts';
import { allGroups } from './healthHistoryDocument.ts';
import type {
  BegunRun,
  ConnectionPlace,
  ConnectorHealthHistoryRecord,
  ConnectorRunRecord,
  FinishedRun,
} from './healthHistoryRows.ts';

// The functions named `with…` return the next record of a connection, and leave the given one
// unchanged.

export function emptyRecord(place: ConnectionPlace, atIso: string): ConnectorHealthHistoryRecord {
  return {
    connectorId: place.connectorId,
    connectionId: place.connectionId,
    updatedAtIso: atIso,
    current: {
      state: 'not-configured',
      checkedAtIso: atIso,
      lastAttempt: null,
      lastSuccess: null,
      groups: allGroups([]),
      error: null,
      revocationNote: null,
    },
    runs: [],
  };
}

/** The record after a change other than a run: a token was stored, found or deleted. */
export function withState(
  prior: ConnectorHealthHistoryRecord,
  state: 'ready' | 'unknown' | 'revoked',
  atIso: string,
): ConnectorHealthHistoryRecord {
  return {
    ...prior,
    updatedAtIso: atIso,
    current: {
      ...prior.current,
      state,
      checkedAtIso: atIso,
      groups: state === 'unknown' ? allGroups([]) : prior.current.groups,
      error: null,
      revocationNote: state === 'revoked' ? 'delete-in-vendor-product' : null,
    },
  };
}

export function withBegunRun(
  prior: ConnectorHealthHistoryRecord,
  { attemptId, direction, requestedGroups }: BegunRun,
  atIso: string,
): ConnectorHealthHistoryRecord {
  const run: ConnectorRunRecord = {
    attemptId,
    direction,
    requestedGroups,
    startedAtIso: atIso,
    finishedAtIso: null,
    outcome: 'running',
    state: 'running',
    sourceAsOfIso: null,
    fieldsMoved: [],
    groups: prior.current.groups,
    error: null,
  };
  return withRun(prior, run, run, atIso);
}

export function withFinishedRun(
  prior: ConnectorHealthHistoryRecord,
  finished: FinishedRun,
  atIso: string,
): ConnectorHealthHistoryRecord {
  const { attemptId, direction, outcome, state, sourceAsOfIso, fieldsMoved } = finished;
  const groups = mergeGroups(prior.current.groups, finished);
  const run: ConnectorRunRecord = {
    attemptId,
    direction,
    requestedGroups: finished.requestedGroups,
    startedAtIso: finished.startedAtIso,
    finishedAtIso: atIso,
    outcome,
    state,
    sourceAsOfIso,
    fieldsMoved,
    groups,
    error: errorForFinishedRun(state, finished.error),
  };
  const shown = unresolvedPartialImport(prior.runs, run) ?? run;
  const record = withRun(prior, run, shown, atIso);
  if (outcome === 'failed' || direction === 'health-check') return record;
  const lastSuccess = { attemptId, direction, completedAtIso: atIso, sourceAsOfIso, fieldsMoved };
  return { ...record, current: { ...record.current, lastSuccess } };
}

/**
 * Adds a run to the history, or replaces its earlier entry. The connection's state, last attempt and
 * error are taken from `shown`, which may be another run.
 */
function withRun(
  prior: ConnectorHealthHistoryRecord,
  run: ConnectorRunRecord,
  shown: ConnectorRunRecord,
  atIso: string,
): ConnectorHealthHistoryRecord {
  const { attemptId, direction, startedAtIso, finishedAtIso, outcome } = shown;
  return {
    ...prior,
    updatedAtIso: atIso,
    current: {
      state: shown.state,
      checkedAtIso: atIso,
      lastAttempt: { attemptId, direction, startedAtIso, finishedAtIso, outcome },
      lastSuccess: prior.current.lastSuccess,
      groups: run.groups,
      error: shown.error,
      revocationNote: null,
    },
    runs: [...prior.runs.filter((other) => other.attemptId !== run.attemptId), run],
  };
}

/**
 * A health check reports on every group. A transfer reports only on those that it moved, so the
 * others keep their state.
 */
function mergeGroups(
  prior: readonly GroupHealth[],
  { direction, groups }: FinishedRun,
): GroupHealth[] {
  const incoming = allGroups(groups);
  if (direction === 'health-check') return incoming;
  return allGroups([...prior, ...incoming.filter(({ state }) => state !== 'unknown')]);
}

/**
 * Returns the last import if it was partial and is now followed by a successful health check: the
 * connection then still shows as partial. An export shows its own result instead, otherwise a CRM
 * without households would always show as partial.
 */
function unresolvedPartialImport(
  runs: readonly ConnectorRunRecord[],
  { attemptId, direction, outcome }: ConnectorRunRecord,
): ConnectorRunRecord | null {
  if (direction !== 'health-check' || outcome !== 'succeeded') return null;
  const last = runs.findLast(
    (run) => run.attemptId !== attemptId && run.direction === 'import' && run.outcome !== 'running',
  );
  return last?.outcome === 'partial' || last?.state === 'partial' ? last : null;
}

const STATES_WITH_ERROR: readonly HealthState[] = ['partial', 'action-required', 'error'];

/** Returns the error only if the state calls for one: a healthy connection shows no old error. */
function errorForFinishedRun(
  state: HealthState,
  error: ActionableError | null,
): ActionableError | null {
  return STATES_WITH_ERROR.includes(state) ? error : null;
}

export function projectHealth({
  connectorId,
  connectionId,
  current,
}: ConnectorHealthHistoryRecord): ConnectionHealth {
  const error = errorForFinishedRun(current.state, current.error);
  return { connectorId, connectionId, ...current, error };
}
