import { useEffect, useEffectEvent, useState } from 'react';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { ListedPlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import type { RecordGovernanceSettings } from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import type { AdviserApi } from '#window-bridge/adviserApi.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { planRecordErrorText } from './planRecordErrorCopy.ts';

/** The data that the screens for plan records have in common. */
export interface RecordLists {
  /** The newest first. */
  readonly records: readonly ListedPlanRecord[];
  readonly clients: readonly LibraryClient[];
  readonly plans: readonly PlanSummary[];
  readonly settings: RecordGovernanceSettings | null;
  /** Who is working. Null if that is unknown. */
  readonly acting: AdvisorIdentity | null;
  readonly isRead: boolean;
  /** Why the records could not be read. */
  readonly refusal: string | null;
  readonly lacksOwners: boolean;
  readonly readAgain: () => void;
}

const UNREAD = {
  records: [],
  clients: [],
  plans: [],
  settings: null,
  acting: null,
  isRead: false,
  refusal: null,
  lacksOwners: false,
};

export function useRecordLists(adviser: AdviserApi): RecordLists {
  const [lists, setLists] = useState<Omit<RecordLists, 'readAgain'>>(UNREAD);
  const [reading, setReading] = useState(0);
  const read = useEffectEvent(() => readLists(adviser));
  // biome-ignore lint/correctness/useExhaustiveDependencies: `readAgain` changes `reading`
  useEffect(() => {
    let isLatest = true;
    read().then((found) => {
      if (isLatest) setLists(found);
    });
    return () => {
      isLatest = false;
    };
  }, [reading]);
  return { ...lists, readAgain: () => setReading((count) => count + 1) };
}

async function readLists(adviser: AdviserApi): Promise<Omit<RecordLists, 'readAgain'>> {
  const library = clientLibrary();
  const [records, clients, plans, settings, advisers] = await Promise.all([
    library.listPlanRecords(),
    library.listClients().catch(() => null),
    library.listPlans().catch(() => null),
    library.getRecordGovernanceSettings(),
    adviser.getState(),
  ]);
  return {
    records: records.ok ? records.value : [],
    clients: clients ?? [],
    plans: plans ?? [],
    settings: settings.ok ? settings.value : null,
    acting: advisers.ok ? advisers.value.acting : null,
    isRead: true,
    refusal: records.ok ? null : planRecordErrorText(records.reason),
    lacksOwners: !clients || !plans,
  };
}

/** The client's name, or the id if the name is unknown. */
export function clientNameOf({ clients }: Pick<RecordLists, 'clients'>, id: string): string {
  return clients.find((client) => client.id === id && !client.corrupted)?.name ?? id;
}

/**
 * The plan's name, or the id if no plan of this client has it. Another client's plan may have the
 * same id by now.
 */
export function planNameOf(
  { plans }: Pick<RecordLists, 'plans'>,
  { clientId, sourcePlanId }: Pick<ListedPlanRecord, 'clientId' | 'sourcePlanId'>,
): string {
  const plan = plans.find(({ id }) => id === sourcePlanId);
  return plan?.clientId === clientId ? plan.name : sourcePlanId;
}
