import type { Plan } from '#engine/model/plan.ts';
import { canonicalScenarioJson } from '#engine/scenarios/patch.ts';
import { cloneAsUserPlan, convertedFromExample } from '../plans/planChecks.ts';
import { loadPlanVia, type PlanStore, savePlanVia } from '../plans/planStore.ts';
import type { OpenedPlan, OpenedPlanFile } from './openedPlanFile.ts';

/**
 * Stores the plans of a file. Returns them as they are stored now, or a refusal as soon as one
 * cannot be stored.
 */
export async function importPlans(
  file: Extract<OpenedPlanFile, { ok: true }>,
  store: PlanStore,
): Promise<OpenedPlanFile> {
  const plans: OpenedPlan[] = [];
  for (const { plan, repairs } of file.plans) {
    try {
      plans.push({ plan: await importPlan(plan, store), repairs });
    } catch {
      return { ...file, ok: false, sentence: STORE_FAILED, faults: [] };
    }
  }
  return { ...file, plans };
}

const STORE_FAILED =
  'Its plans could not be stored on this computer. There may be no room left, or the storage is locked.';

async function importPlan(plan: Plan, store: PlanStore): Promise<Plan> {
  const readable = asOwnPlan(plan);
  const own = (await store.withFreeId?.(readable)) ?? readable;
  const stored = await loadPlanVia(store, own.id);
  if (!stored.ok && stored.reason === 'not_object') return save(own, store);
  if (stored.ok && isSame(stored.plan, own)) return stored.plan;
  // Another plan with this id exists already. Both are kept, because both may contain work that
  // would be missed.
  return save(cloneAsUserPlan(own, { name: own.name }), store);
}

/**
 * Returns the plan with an id that it can be stored under. Some ids do not fit into the plan's
 * address, and that of an example belongs to the example library.
 */
export function asOwnPlan(plan: Plan): Plan {
  if (plan.origin === 'example') {
    const own = convertedFromExample(plan);
    if (own.ok) return own.plan;
  }
  return HAS_ADDRESS.test(plan.id) ? plan : cloneAsUserPlan(plan, { name: plan.name });
}

const HAS_ADDRESS = /^[\w-]+$/;

/**
 * Stores a plan. Keeps the time at which it was last changed, if that is readable: importing a plan
 * is no change.
 */
async function save(plan: Plan, store: PlanStore): Promise<Plan> {
  const changedAt = new Date(plan.updatedAtIso);
  const isReadable = !Number.isNaN(changedAt.getTime());
  const saved = await savePlanVia(store, plan, isReadable ? changedAt : new Date());
  if (!saved.ok) throw new Error(saved.issues.join('; '));
  return saved.plan;
}

function isSame(one: Plan, other: Plan): boolean {
  return canonicalScenarioJson(one) === canonicalScenarioJson(other);
}
