import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import {
  readDismissedInsights,
  writeDismissedInsights,
} from '#planner-ui/analysis/insights/dismissedInsights.ts';
import { devicePlanStore } from '#planner-ui/plans/devicePlanStore.ts';
import { readLocal, STORAGE_KEYS, writeLocal } from '#planner-ui/plans/localStore.ts';
import { setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import type { OffboardingScope } from '#window-bridge/library/offboardingApi.ts';
import { forgetReviewTexts } from '../annual-review/useAnnualReview.ts';
import { announceFirmProfile } from '../firm/useFirmProfile.ts';
import { lastActiveClient, setActiveLibraryClient } from '../library/activeClient.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import { findDevicePlans } from '../library/devicePlans.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';

type PlanIds = ReadonlySet<string>;

/**
 * Deletes the unencrypted data of the client's or the firm's plans from the window's own storage,
 * and returns the plans' ids. This happens before the deletion, so that nothing stays behind if the
 * program ends in between. If the deletion is refused, the library still has its plans, but what
 * only the window held is lost: answers about health, dismissed insights, and edits from times
 * without a library.
 */
export async function clearWindowStorage(scope: OffboardingScope): Promise<PlanIds> {
  const plans = await clientLibrary().listPlans(
    scope.kind === 'client' ? scope.clientId : undefined,
  );
  const planIds = new Set(plans.map(({ id }) => id));
  await clearTracesOfPlans(planIds);
  return planIds;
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
  forgetReviewTexts((clientId) => scope.kind === 'firm' || scope.clientId === clientId);
  if (scope.kind === 'firm' || scope.clientId === lastActiveClient()) setActiveLibraryClient(null);
  if (scope.kind === 'firm') announceFirmProfile();
  dispatchLibraryUpdated();
}
