import { getKeptPlan, newestFirst, type PlanSummary, putKeptPlan } from './deviceDatabase.ts';
import { planCopies } from './planCopies.ts';

/** What the copies of plans contain but the window's storage does not. */
interface CopyNews {
  /** Plans whose copy is newer than the stored version. */
  readonly newer: readonly PlanSummary[];
  /**
   * Plans that exist only as a copy. If the user had deleted them, their copies would be gone,
   * too.
   */
  readonly lost: readonly PlanSummary[];
}

/**
 * Compares the plans in the window's storage with their copies. Also makes copies of plans that
 * have none.
 */
export async function compareWithCopies(stored: readonly PlanSummary[]): Promise<CopyNews> {
  const copies = await planCopies().list();
  const copied = new Set(copies.map(({ id }) => id));
  copyPlans(stored.filter(({ id }) => !copied.has(id))).catch(() => {});
  const storedAt = new Map(stored.map(({ id, updatedAtIso }) => [id, updatedAtIso]));
  return {
    newer: copies.filter(
      ({ id, updatedAtIso }) => updatedAtIso > (storedAt.get(id) ?? updatedAtIso),
    ),
    lost: newestFirst(copies.filter(({ id }) => !storedAt.has(id))),
  };
}

async function copyPlans(plans: readonly PlanSummary[]): Promise<void> {
  for (const { id } of plans) {
    const kept = await getKeptPlan(id);
    if (!kept) continue;
    await planCopies().keepPlan(kept.summary, kept.plan);
    if (kept.draft) await planCopies().keepDraft(kept.summary, kept.draft);
  }
}

/**
 * Puts lost plans back into the window's storage. Skips those whose copy cannot be read, and throws
 * if one cannot be stored.
 */
export async function bringBack(lost: readonly PlanSummary[]): Promise<void> {
  for (const { id } of lost) {
    const copy = await planCopies().read(id);
    if (copy) await putKeptPlan(copy);
  }
}
