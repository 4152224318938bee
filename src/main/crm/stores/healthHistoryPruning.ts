import type { ConnectorHealthHistoryRecord } from './healthHistoryRows.ts';

const MAX_FINISHED_RUNS = 50;

export function pruneConnection(
  record: ConnectorHealthHistoryRecord,
): ConnectorHealthHistoryRecord {
  const finished = record.runs.filter(({ outcome }) => outcome !== 'running');
  const running = record.runs.filter(({ outcome }) => outcome === 'running');
  return { ...record, runs: [...finished.slice(-MAX_FINISHED_RUNS), ...running] };
}

/**
 * Drops at least the oldest quarter of all connections' runs. The current state of each connection
 * is kept.
 */
export function dropOldestRuns(
  records: readonly ConnectorHealthHistoryRecord[],
): ConnectorHealthHistoryRecord[] {
  const stamps = records.flatMap(({ runs }) => runs.map(stampOf)).sort();
  const cutOff = stamps[Math.max(0, Math.ceil(stamps.length / 4) - 1)] ?? '';
  return records.map((record) => ({
    ...record,
    runs: record.runs.filter((run) => stampOf(run) > cutOff),
  }));
}

type Run = ConnectorHealthHistoryRecord['runs'][number];

const stampOf = ({ finishedAtIso, startedAtIso }: Run) => finishedAtIso ?? startedAtIso;
