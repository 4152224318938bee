import type { Plan, PlanParse } from '#engine/model/plan.ts';
import { rebindScenarioPatchesToPlan } from '#engine/scenarios/patch.ts';
import { deletePlan, getPlanRecord } from '../plans/deviceDatabase.ts';
import { devicePlanStore } from '../plans/devicePlanStore.ts';
import { convertExampleToUserPlan } from '../plans/exampleConversion.ts';
import { EXAMPLE_PLAN_ID_PREFIX } from '../plans/examplePlanId.ts';
import { convertedFromExample } from '../plans/planChecks.ts';
import { jsonSafePlan } from '../plans/planFile.ts';
import { loadPlan, type PlanStore, savePlan } from '../plans/planStore.ts';
import { EXAMPLE_FIXED_NOW_ISO, exampleFixedNow } from './exampleClock.ts';
import type { ExampleEntry } from './exampleEntry.ts';
import { getExampleById } from './examplePlans.ts';

// An example that was opened has one record on the device, under its `exampleStorageId`. The record
// keeps the user's edits until they load a fresh copy or save the example to their own plans.

export function exampleStorageId(exampleId: string): string {
  return EXAMPLE_PLAN_ID_PREFIX + exampleId;
}

/** The example as it is stored before anybody edits it. */
export function stampDemo({ id, title, build }: ExampleEntry): Plan {
  return rebindScenarioPatchesToPlan({
    ...build(),
    id: exampleStorageId(id),
    name: title,
    origin: 'example',
    exampleSourceId: id,
    createdAtIso: EXAMPLE_FIXED_NOW_ISO,
    updatedAtIso: EXAMPLE_FIXED_NOW_ISO,
  });
}

export function saveFreshDemo(example: ExampleEntry): Promise<PlanParse> {
  return savePlan(stampDemo(example), exampleFixedNow());
}

export type ExampleOpening =
  | {
      readonly ok: true;
      readonly planId: string;
      /**
       * The example was opened before, so the user has to choose between that copy and a fresh one.
       */
      readonly needsChoice?: boolean;
    }
  | { readonly ok: false; readonly reason: string };

/** Stores the example if it has no record yet. Otherwise leaves the record as it is. */
export async function prepareExampleOpen(exampleId: string): Promise<ExampleOpening> {
  if (!getExampleById(exampleId)) return { ok: false, reason: 'unknown example' };
  const planId = exampleStorageId(exampleId);
  // This also covers a record that this version cannot read: a newer version may read it, so only
  // the user may replace it.
  if (await getPlanRecord(planId)) return { ok: true, planId, needsChoice: true };
  return openExampleFresh(exampleId);
}

export async function openExampleExisting(exampleId: string): Promise<ExampleOpening> {
  const planId = exampleStorageId(exampleId);
  const load = await loadPlan(planId);
  return load.ok ? { ok: true, planId } : { ok: false, reason: 'demo not found' };
}

/** Replaces the example's record by a fresh copy, which discards the user's edits. */
export async function openExampleFresh(exampleId: string): Promise<ExampleOpening> {
  const example = getExampleById(exampleId);
  if (!example) return { ok: false, reason: 'unknown example' };
  const saved = await saveFreshDemo(example);
  if (!saved.ok) return { ok: false, reason: saved.issues.join('; ') };
  return { ok: true, planId: saved.plan.id };
}

/** Turns the example into a plan of the user's own, which goes into `store`. */
export async function saveExampleToMyPlans(
  example: Plan,
  { store = devicePlanStore }: { readonly store?: PlanStore } = {},
): Promise<PlanParse> {
  if (example.origin !== 'example') {
    return { ok: false, issues: ['Only library examples can be converted.'] };
  }
  if (store === devicePlanStore) return convertExampleToUserPlan(example);

  const conversion = convertedFromExample(example);
  if (!conversion.ok) return conversion;
  try {
    await store.savePlan(jsonSafePlan(conversion.plan), { isOfExample: true });
  } catch {
    return { ok: false, issues: ['The plan store could not save the converted plan.'] };
  }
  // The plan is saved already. If the example's record remains as well, nothing is lost.
  await deletePlan(example.id).catch(() => {});
  return conversion;
}
