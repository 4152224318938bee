import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { parseStoredPlan } from './storedPlan.ts';
import { type Unread, unread } from './unread.ts';

/** A plan that is compared with a locked baseline, and its client. */
export interface StoredProposal {
  readonly ok: true;
  readonly client: LibraryClient;
  /** The plan's text exactly as it is stored. */
  readonly json: string;
  readonly plan: Plan;
}

/** Throws a `StoredPlanError` if the stored text cannot be read as a plan. */
export async function readProposal(
  library: LibraryApi,
  planId: string,
): Promise<StoredProposal | Unread> {
  if (planId === '') return unread('No proposal plan was selected.');
  const [plans, clients, stored] = await Promise.all([
    library.listPlans(),
    library.listClients(),
    library.loadPlan(planId),
  ]);
  if (!stored.ok) return unread('The selected proposal plan is unavailable.');
  const summary = plans.find(({ id }) => id === planId);
  if (!summary) return unread('The selected proposal is no longer in the library.');
  const client = clients.find(({ id }) => id === summary.clientId);
  if (!client) return unread('The proposal household is no longer in the library.');
  const json = stored.value;
  return { ok: true, client, json, plan: parseStoredPlan(json, 'The proposal') };
}
