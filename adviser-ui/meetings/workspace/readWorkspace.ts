import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { type Unread, unread } from '../../library/unread.ts';

/** The plan or the client in the address of the workspace. The other one is null. */
export interface WorkspaceSubject {
  readonly planId: string | null;
  readonly clientId: string | null;
}

export interface Household {
  readonly ok: true;
  readonly client: LibraryClient;
  readonly plans: readonly PlanSummary[];
  /** The plan in the address, otherwise the first of `plans`. Null if the household has none. */
  readonly plan: PlanSummary | null;
  /** Newest first, with the archived ones at the end. */
  readonly baselines: readonly BaselineSummary[];
}

export async function readWorkspace(
  library: LibraryApi,
  { planId, clientId }: WorkspaceSubject,
): Promise<Household | Unread> {
  if (planId === null && clientId === null) return unread('No client or plan was selected.');
  const lists = await Promise.all([library.listPlans(), library.listClients()]).catch(() => null);
  if (!lists) return unread('The library could not be read. Reopen it and try again.');
  const [allPlans, clients] = lists;
  const named = allPlans.find(({ id }) => id === planId);
  const ownerId = clientId ?? named?.clientId;
  if (ownerId === undefined) {
    return unread(
      'This editable plan no longer exists. Open its client-level meeting workspace from the library to recover locked baselines.',
    );
  }
  const client = clients.find(({ id }) => id === ownerId);
  if (!client) return unread('This client no longer exists.');
  const plans = allPlans.filter((plan) => plan.clientId === ownerId);
  const baselines = await library.listBaselines(ownerId).catch(() => null);
  if (!baselines) {
    return unread('Locked baselines could not be read. Reopen the library and try again.');
  }
  return { ok: true, client, plans, plan: named ?? plans[0] ?? null, baselines };
}
