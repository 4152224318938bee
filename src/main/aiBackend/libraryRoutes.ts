import type { LibraryStore } from '../library/libraryStore.ts';
import { storedPlanProjectionStartYear } from '../library/storedPlanStartYear.ts';
import type { LibraryAccess } from './firmGovernance.ts';

type ReadLibrary = Pick<LibraryStore, 'listClients' | 'listPlans' | 'loadPlan' | 'getPlanSummary'>;

/** The answer to a request, and what a firm's ledger records about it. */
interface LibraryAnswer {
  readonly body: object;
  /** Null if the requested plan cannot be loaded. */
  readonly access: Omit<LibraryAccess, 'connectionId'> | null;
}

type AnswerFrom = (library: ReadLibrary) => LibraryAnswer;

const PLAN_ROUTE = /^\/library\/plans\/([^/]+)$/;

/**
 * Finds the function that answers a request path. Null for an unknown path. The path is matched
 * before it is decoded, because an id may contain a slash.
 */
export function libraryRoute({ pathname, searchParams }: URL): AnswerFrom | null {
  if (pathname === '/library/clients') return listClients;
  if (pathname === '/library/plans') {
    return (library) => listPlans(library, searchParams.get('clientId') || null);
  }
  const [, planId] = PLAN_ROUTE.exec(pathname) ?? [];
  return planId ? (library) => loadPlan(library, decodeURIComponent(planId)) : null;
}

function listClients(library: ReadLibrary): LibraryAnswer {
  const clients = library.listClients().map(({ id, name, archived, tags, updatedAtIso }) => ({
    id,
    name,
    archived,
    tags,
    updatedAtIso,
  }));
  const householdNames = clients.map(({ name }) => name);
  return {
    body: { ok: true, clients },
    access: { toolName: 'list_library_clients', householdNames },
  };
}

function listPlans(library: ReadLibrary, clientId: string | null): LibraryAnswer {
  const plans = library
    .listPlans(clientId)
    .map(({ id, clientId, name, schemaVersion, updatedAtIso }) => ({
      id,
      clientId,
      name,
      schemaVersion,
      updatedAtIso,
    }));
  const householdNames = householdNamesOf(library, plans);
  return { body: { ok: true, plans }, access: { toolName: 'list_library_plans', householdNames } };
}

function loadPlan(library: ReadLibrary, planId: string): LibraryAnswer {
  const text = library.loadPlan(planId);
  if (!text.ok) {
    const message = `No library plan with id ${planId}.`;
    return { body: { ok: false, error: 'NOT_FOUND', message }, access: null };
  }
  const { value: json } = text;
  const summary = library.getPlanSummary(planId);
  const projectionStartYear = storedPlanProjectionStartYear(json, new Date());
  const name = summary?.name ?? planId;
  const householdNames = householdNamesOf(library, summary ? [summary] : []);
  return {
    body: { ok: true, planId, name, json, projectionStartYear },
    access: { toolName: 'load_library_plan', householdNames },
  };
}

/**
 * The names of the households that the plans belong to, with one name for each household. A
 * household that no longer exists is named by its id.
 */
function householdNamesOf(
  library: ReadLibrary,
  plans: readonly { readonly clientId: string }[],
): readonly string[] {
  const ids = [...new Set(plans.map(({ clientId }) => clientId))];
  if (ids.length === 0) return [];
  const names = new Map(library.listClients().map(({ id, name }) => [id, name]));
  return ids.map((id) => names.get(id) ?? id);
}
