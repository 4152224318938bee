import type { LibraryStore } from '../library/libraryStore.ts';
import { storedPlanProjectionStartYear } from '../library/storedPlanStartYear.ts';
import type { LibraryAccess } from './firmGovernance.ts';

type ReadLibrary = Pick<LibraryStore, 'listClients' | 'listPlans' | 'loadPlan' | 'getPlanSummary'>;

/** A question about the library, and what a firm has to know of the answer. */
interface LibraryAnswer {
  readonly body: object;
  /** Null where nothing was shown. */
  readonly access: Omit<LibraryAccess, 'connectionId'> | null;
}

type AnswerFrom = (library: ReadLibrary) => LibraryAnswer;

const PLAN_ROUTE = /^\/library\/plans\/([^/]+)$/;

/** Null for a path that asks nothing. It is matched before it is decoded: an id may hold a slash. */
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

/** Each household once. One that is gone is named by its id. */
function householdNamesOf(
  library: ReadLibrary,
  plans: readonly { readonly clientId: string }[],
): readonly string[] {
  const ids = [...new Set(plans.map(({ clientId }) => clientId))];
  if (ids.length === 0) return [];
  const names = new Map(library.listClients().map(({ id, name }) => [id, name]));
  return ids.map((id) => names.get(id) ?? id);
}
