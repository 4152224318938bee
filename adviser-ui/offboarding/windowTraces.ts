import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import {
  readDismissedInsights,
  writeDismissedInsights,
} from '#planner-ui/analysis/insights/dismissedInsights.ts';
import { devicePlanStore } from '#planner-ui/plans/devicePlanStore.ts';
import { readLocal, STORAGE_KEYS, writeLocal } from '#planner-ui/plans/localStore.ts';
import { setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import { lastActiveClient, setActiveLibraryClient } from '../library/activeClient.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { findDevicePlans } from '../library/devicePlans.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';

type PlanIds = ReadonlySet<string>;

/**
 * The key in `localStorage` for the ids of the plans that are being removed from the library. It is
 * emptied once the window's own storage holds nothing of them either.
 */
const PLANS_BEING_REMOVED_KEY = 'corvanta.library.plansBeingRemoved';

export async function planIdsIn(scope: OffboardingScope): Promise<PlanIds> {
  const plans = await clientLibrary().listPlans(
    scope.kind === 'client' ? scope.clientId : undefined,
  );
  return new Set(plans.map(({ id }) => id));
}

/**
 * Removes plans from the library with `remove`, and then their unencrypted data from the window's
 * own storage. That data may include edits that the library lacks, so it must stay if the library
 * refuses.
 */
export async function removeWithTraces<Removed>(
  planIds: PlanIds,
  remove: () => Promise<Removed>,
): Promise<Removed> {
  // Throws if the window's storage cannot be read. Removed plans would then stay behind there.
  await findDevicePlans();
  writeLocal(PLANS_BEING_REMOVED_KEY, JSON.stringify([...planIds]));
  try {
    return await remove();
  } finally {
    // If this fails, or the program ends before it, the library's page tries again.
    await clearTracesOfRemovedPlans(planIds).catch(() => {});
  }
}

/**
 * Deletes what the window's own storage holds of those plans that the library no longer has. By
 * default, finishes the last removal if it was interrupted.
 */
export async function clearTracesOfRemovedPlans(
  planIds: PlanIds = new Set(JSON.parse(readLocal(PLANS_BEING_REMOVED_KEY) || '[]')),
): Promise<void> {
  if (planIds.size === 0) return;
  await clearTracesOfPlans(planIds.difference(await planIdsIn({ kind: 'firm' })));
  writeLocal(PLANS_BEING_REMOVED_KEY, '');
}

/**
 * Deletes what the window's own storage holds of these plans, whether the library still has them or
 * not.
 */
export async function clearTracesOfPlans(planIds: PlanIds): Promise<void> {
  const { held, missing } = await findDevicePlans();
  for (const { id } of [...held, ...missing]) {
    if (planIds.has(id)) await devicePlanStore.deletePlan(id);
  }
  clearHealthAnswers(planIds);
  clearDismissedInsights(planIds);
}

function clearHealthAnswers(planIds: PlanIds): void {
  for (const key of [STORAGE_KEYS.longevity, STORAGE_KEYS.longevityPartner]) {
    if (planIds.has(planIdOfAnswers(readLocal(key)))) writeLocal(key, '');
  }
}

function planIdOfAnswers(text: string | null): string {
  try {
    const { subject } = JSON.parse(text || '{}');
    return isPlainRecord(subject) ? String(subject['planId']) : '';
  } catch {
    return '';
  }
}

function clearDismissedInsights(planIds: PlanIds): void {
  const entries = Object.entries(readDismissedInsights());
  writeDismissedInsights(Object.fromEntries(entries.filter(([planId]) => !planIds.has(planId))));
}

/** Makes the window forget the deleted clients and read the library again. */
export function forgetDeleted(scope: OffboardingScope, planIds: PlanIds): void {
  for (const id of planIds) setRefusedEdits(id, null);
  if (scope.kind === 'firm' || scope.clientId === lastActiveClient()) setActiveLibraryClient(null);
  if (scope.kind === 'firm') announceFirmProfile();
  dispatchLibraryUpdated();
}
