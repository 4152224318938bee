import type { Plan } from '#engine/model/plan.ts';
import { withPlanId } from '#engine/scenarios/patch.ts';
import { devicePlanStore } from '#planner-ui/plans/devicePlanStore.ts';
import { planCopies } from '#planner-ui/plans/planCopies.ts';
import { jsonSafePlan } from '#planner-ui/plans/planFile.ts';
import { loadDraftVia, loadPlanVia } from '#planner-ui/plans/planStore.ts';
import type { PlanSummary } from '#window-bridge/planCopiesApi.ts';
import { clientLibrary } from './clientLibrary.ts';
import { libraryPlanStore } from './libraryPlanStore.ts';
import { planForClient } from './planForClient.ts';
import { planText } from './planText.ts';

/** Plans that lie on this device without encryption, from a time without a library. */
export interface DevicePlans {
  /** The plans that the library lacks. */
  readonly missing: readonly PlanSummary[];
  /** The plans that the library has, too, perhaps in an older state. */
  readonly held: readonly PlanSummary[];
}

export async function findDevicePlans(): Promise<DevicePlans> {
  const [copied, stored, library] = await Promise.all([
    planCopies().list(),
    devicePlanStore.listPlans(),
    clientLibrary().listPlans(),
  ]);
  // A plan that is lost in the browser's storage may still be among the copies that the desktop
  // process keeps, and the other way round.
  const plans = [...new Map([...copied, ...stored].map((plan) => [plan.id, plan])).values()];
  const inLibrary = new Set(library.map(({ id }) => id));
  return {
    missing: plans.filter(({ id }) => !inLibrary.has(id)),
    held: plans.filter(({ id }) => inLibrary.has(id)),
  };
}

/**
 * Copies plans into a household of the library. Returns how many of them are in the library
 * afterwards.
 */
export async function copyIntoLibrary(
  plans: readonly PlanSummary[],
  clientId: string,
): Promise<number> {
  let saved = 0;
  for (const { id } of plans) {
    const load = await loadPlanVia(devicePlanStore, id).catch(() => null);
    if (!load?.ok) continue;
    const plan = await planForClient(load.plan, clientId);
    const deviceDraft = await loadDraftVia(devicePlanStore, id);
    const draft = deviceDraft && withPlanId(deviceDraft, plan.id);
    // The library already has the plan if the program ended during an earlier copy, before
    // `renameOnDevice`.
    if (!(await isInLibrary(draft ?? plan))) {
      const answer = await clientLibrary().savePlan({ json: planText(plan), clientId });
      if (!answer.ok) continue;
      if (draft) await libraryPlanStore.saveDraft(jsonSafePlan(draft)).catch(() => {});
    }
    if (plan.id !== id) await renameOnDevice(id, plan, draft);
    saved += 1;
  }
  return saved;
}

/**
 * Stores a plan of the device, with its draft, under the id that it has in the library. Otherwise
 * nobody could tell later that the library has the plan: it would be offered again, and stay on the
 * device without encryption.
 */
async function renameOnDevice(oldId: string, plan: Plan, draft: Plan | null): Promise<void> {
  await devicePlanStore.savePlan(jsonSafePlan(plan));
  if (draft) await devicePlanStore.saveDraft(jsonSafePlan(draft));
  await devicePlanStore.deletePlan(oldId);
}

/**
 * Deletes plans from the device, with their copies, if the library has their latest state.
 */
export async function deleteFromDevice(): Promise<{
  readonly deleted: number;
  readonly kept: number;
}> {
  const { held } = await findDevicePlans();
  let deleted = 0;
  for (const plan of held) {
    if (!(await isInLibrary(plan))) continue;
    await devicePlanStore.deletePlan(plan.id);
    deleted += 1;
  }
  return { deleted, kept: held.length - deleted };
}

/**
 * Whether the library has the latest state of the plan, which may be a draft that is not valid yet.
 * False also if that cannot be read.
 */
async function isInLibrary({
  id,
  updatedAtIso,
}: Pick<PlanSummary, 'id' | 'updatedAtIso'>): Promise<boolean> {
  try {
    const load = await loadPlanVia(libraryPlanStore, id);
    const draft = await loadDraftVia(libraryPlanStore, id);
    return load.ok && (draft ?? load.plan).updatedAtIso >= updatedAtIso;
  } catch {
    return false;
  }
}
