import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { textFingerprint } from '#engine/scenarios/planSnapshotHash.ts';
import { keepRateVia, loadRateVia, type PlanStore } from '../plans/planStore.ts';
import { DEFAULT_PATH_COUNT, headlineMcRunOptions } from './headlineSettings.ts';

export interface HeadlineRate {
  readonly rate: number;
  readonly pathCount: number;
  readonly startYear: number;
}

/** The known success rates. Each version of a plan is a separate object with a rate of its own. */
const rates = new WeakMap<Plan, HeadlineRate>();

/**
 * The known success rate of exactly this version of the plan, projected from `startYear`. Null if
 * there is none.
 */
export function keptRate(plan: Plan, startYear: number): HeadlineRate | null {
  const kept = rates.get(plan);
  return kept?.startYear === startYear ? kept : null;
}

/**
 * Loads the success rate that was found when the plan was last open, so that its first page can
 * show it at once. Ignores it if the plan, the engine or the year has changed since.
 */
export async function recallRate(plan: Plan, store: PlanStore): Promise<void> {
  const kept = await loadRateVia(store, plan.id).catch(() => null);
  const startYear = projectionStartYear(plan, new Date());
  if (kept && kept.question === questionOf(plan, startYear)) {
    rates.set(plan, { rate: kept.rate, pathCount: kept.pathCount, startYear });
  }
}

/**
 * Stores the plan's success rate for the next time it is opened. If that fails, the rate is
 * computed again then.
 */
export function keepRate(plan: Plan, found: HeadlineRate, store: PlanStore): void {
  const { rate, pathCount, startYear } = found;
  const kept = keptRate(plan, startYear);
  if (kept?.rate === rate && kept.pathCount === pathCount) return;
  rates.set(plan, found);
  const question = questionOf(plan, startYear);
  keepRateVia(store, plan.id, { question, rate, pathCount }).catch(() => {});
}

/** The fingerprint of everything that a success rate depends on. */
function questionOf(plan: Plan, startYear: number): string {
  const { updatedAtIso: _, ...content } = plan;
  return textFingerprint(
    canonicalJson({
      ...headlineMcRunOptions(plan, DEFAULT_PATH_COUNT, startYear),
      plan: content,
      // Changes with the engine: the build names this file after its content and that of all files
      // it loads.
      engine: import.meta.url,
    }),
  );
}
