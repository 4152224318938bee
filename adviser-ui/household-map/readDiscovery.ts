/*
 * Reads what the discovery page needs in three stages: the plan with its client, then notes and
 * follow-ups, then checklists. The later stages need the client id that the first one finds. A
 * failure in the first two ends the read with an `Unread` that carries the text to show, whereas a
 * checklist that fails just stays empty. Notes and follow-ups can also be read on their own.
 */
import type { Answer } from '#archive-parser/records/answers.ts';
import type { ListedHouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import type { ListedHouseholdMapAnnotation } from '#archive-parser/records/householdMaps/householdMapAnnotationRules.ts';
import type { HouseholdMapStencil } from '#archive-parser/records/householdMaps/stencilRules.ts';
import type { ListedHouseholdMapStencilRun } from '#archive-parser/records/householdMaps/stencilRunRules.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { parseStoredPlan, StoredPlanError } from '../library/storedPlan.ts';
import { type Unread, unread } from '../library/unread.ts';
import { householdMapErrorText } from './discoveryTexts.ts';

/** The data that the discovery page of a household shows when it opens. */
export interface Discovery extends DiscoveryRecords, Checklists {
  /**
   * Tells this result apart from `Unread`, so callers check it first.
   */
  readonly ok: true;
  readonly clientId: string;
  readonly plan: Plan;
}

/**
 * Unreadable records stay in both lists, marked as `corrupted`, so that the page can count them.
 */
export interface DiscoveryRecords {
  readonly annotations: readonly ListedHouseholdMapAnnotation[];
  readonly actions: readonly ListedHouseholdMapAction[];
}

/**
 * An empty list can mean that there is nothing or that reading failed.
 */
export interface Checklists {
  readonly runs: readonly ListedHouseholdMapStencilRun[];
  readonly firmStencils: readonly HouseholdMapStencil[];
  readonly builtInStencils: readonly HouseholdMapStencil[];
}

export async function readDiscovery(
  library: LibraryApi,
  planId: string,
): Promise<Discovery | Unread> {
  if (planId === '') return unread('No plan was selected.');
  try {
    // None of these calls needs another's result, so they run together. A rejection of any one
    // leads to the `catch`.
    const [plans, clients, stored] = await Promise.all([
      library.listPlans(),
      library.listClients(),
      library.loadPlan(planId),
    ]);
    // Checked first, so a refused plan is reported as unavailable even if it is not listed either.
    if (!stored.ok) return unread('The selected plan is unavailable.');
    const summary = plans.find(({ id }) => id === planId);
    if (!summary) return unread('The selected plan is no longer in the library.');
    const { clientId } = summary;
    // Stops before any records are requested for a household that is gone.
    if (!clients.some(({ id }) => id === clientId)) {
      return unread('The plan household is no longer in the library.');
    }
    // Throws a `StoredPlanError` for text that is no plan: `{` gives "The selected plan is not
    // valid plan JSON."
    const plan = parseStoredPlan(stored.value, 'The selected plan');
    const records = await readDiscoveryRecords(library, clientId);
    if (!records.ok) return records;
    // `records` brings the `ok: true` of the result.
    return { ...records, ...(await readChecklists(library, clientId)), clientId, plan };
  } catch (error) {
    return unread(
      error instanceof StoredPlanError ? error.message : 'Unable to open household discovery.',
    );
  }
}

/**
 * If both lists are refused, the error about notes wins. A rejected call is not caught here but
 * reaches the caller.
 */
export async function readDiscoveryRecords(
  library: LibraryApi,
  clientId: string,
): Promise<({ readonly ok: true } & DiscoveryRecords) | Unread> {
  const [annotations, actions] = await Promise.all([
    library.listHouseholdMapAnnotations(clientId),
    library.listHouseholdMapActions(clientId),
  ]);
  if (!annotations.ok) return unread(householdMapErrorText(annotations.reason));
  // The noun fits the text to the record: `storage_error` gives "The encrypted library is
  // unavailable for this follow-up."
  if (!actions.ok) return unread(householdMapErrorText(actions.reason, 'follow-up'));
  return { ok: true, annotations: annotations.value, actions: actions.value };
}

/**
 * Reads the checklists of a household, and those that can be started. Lists that cannot be read
 * become empty, because the map is useful without them.
 */
async function readChecklists(library: LibraryApi, clientId: string): Promise<Checklists> {
  // With `Promise.all`, one rejected list would lose the other two as well.
  const [runs, firmStencils, builtInStencils] = await Promise.allSettled([
    library.listHouseholdMapStencilRuns(clientId),
    library.listHouseholdMapStencils(),
    library.listBuiltInHouseholdMapStencils(),
  ]);
  return {
    runs: listed(runs),
    firmStencils: listed(firmStencils),
    builtInStencils: listed(builtInStencils),
  };
}

/**
 * A read can fail in two ways: the promise rejects, or it resolves to an answer that is not ok.
 * The outer `value` is the settled promise's, the inner one the answer's.
 */
function listed<Row>(read: PromiseSettledResult<Answer<readonly Row[]>>): readonly Row[] {
  return read.status === 'fulfilled' && read.value.ok ? read.value.value : [];
}
