import { useEffect, useEffectEvent, useState } from 'react';
import type { AnnualReviewSummary } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import type { ListedPlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { CatalogConnection, ConnectionData } from '#window-bridge/integrationsApi.ts';
import { type CrmRecord, crmRecordsOf } from './crmRecords.ts';

export type IntegrationsDesktop = Pick<
  DesktopApi,
  'integrations' | 'library' | 'annualReviews' | 'exportDataFile'
>;

/**
 * The data of a connection, with its client's plans, and with the plan records and annual reviews
 * that it could send.
 */
export interface OpenConnection extends ConnectionData {
  readonly crmRecords: readonly CrmRecord[];
  readonly plans: readonly PlanSummary[];
  readonly planRecords: readonly LivePlanRecord[];
  readonly annualReviews: readonly AnnualReviewSummary[];
}

export type LivePlanRecord = Extract<ListedPlanRecord, { kind: 'live' }>;

interface ReadConnection {
  /** Null until it has been read. */
  readonly open: OpenConnection | null;
  readonly isUnreadable: boolean;
  readonly refreshConnection: () => Promise<void>;
}

/** Reads the data of a connection, and reads them again after each sync. */
export function useConnectionData(
  desktop: IntegrationsDesktop,
  { connectorId, connectionId, lastAttempt }: CatalogConnection,
): ReadConnection {
  const [open, setOpen] = useState<OpenConnection | null>(null);
  const [isRefused, setRefused] = useState(false);
  const { begin } = useLatestRequest();

  const refreshConnection = async () => {
    const isWanted = begin();
    const data = await desktop.integrations
      .listStaged({ connectorId, connectionId })
      .catch(() => null);
    const sources = data?.ok ? await readSources(desktop, data.clientId) : NO_SOURCES;
    if (!isWanted()) return;
    setRefused(!data?.ok);
    if (data?.ok) setOpen({ ...data, ...sources, crmRecords: crmRecordsOf(data) });
  };
  const readAgain = useEffectEvent(refreshConnection);
  const syncedAtIso = lastAttempt?.finishedAtIso;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each sync may have brought new data
  useEffect(() => {
    readAgain();
  }, [syncedAtIso]);
  return { open, isUnreadable: isRefused && open === null, refreshConnection };
}

type Sources = Pick<OpenConnection, 'plans' | 'planRecords' | 'annualReviews'>;

const NO_SOURCES: Sources = { plans: [], planRecords: [], annualReviews: [] };

/**
 * Reads what the connection could send of its client. A list that cannot be read counts as empty.
 */
async function readSources(
  { library, annualReviews }: IntegrationsDesktop,
  clientId: string | null,
): Promise<Sources> {
  if (clientId === null) return NO_SOURCES;
  const [plans, records, reviews] = await Promise.all([
    library.listPlans(clientId).catch(() => []),
    library.listPlanRecords({ clientId }).catch(() => null),
    annualReviews.list({ clientId }).catch(() => null),
  ]);
  return {
    plans,
    planRecords: records?.ok ? livePlanOptions(records.value) : [],
    annualReviews: reviews?.ok ? bindableReviews(reviews.value) : [],
  };
}

function livePlanOptions(records: readonly ListedPlanRecord[]): readonly LivePlanRecord[] {
  return records.filter((record) => record.kind === 'live');
}

function bindableReviews(reviews: readonly AnnualReviewSummary[]): readonly AnnualReviewSummary[] {
  return reviews.filter(({ corrupted, reviewDate }) => !corrupted && reviewDate.trim() !== '');
}
