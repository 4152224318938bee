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

/** Each version of a plan is an object of its own. */
const rates = new WeakMap<Plan, HeadlineRate>();

/** The rate that was kept of this very plan. */
export function keptRate(plan: Plan, startYear: number): HeadlineRate | null {
  const kept = rates.get(plan);
  return kept?.startYear === startYear ? kept : null;
}

/** Looks up what was worked out when the plan was open before, so that its first page can show it. */
export async function recallRate(plan: Plan, store: PlanStore): Promise<void> {
  const kept = await loadRateVia(store, plan.id).catch(() => null);
  const startYear = projectionStartYear(plan, new Date());
  if (kept && kept.question === questionOf(plan, startYear)) {
    rates.set(plan, { rate: kept.rate, pathCount: kept.pathCount, startYear });
  }
}

/** A store that cannot keep it costs whoever opens the plan next some seconds, and nothing else. */
export function keepRate(plan: Plan, found: HeadlineRate, store: PlanStore): void {
  const { rate, pathCount, startYear } = found;
  const kept = keptRate(plan, startYear);
  if (kept?.rate === rate && kept.pathCount === pathCount) return;
  rates.set(plan, found);
  const question = questionOf(plan, startYear);
  keepRateVia(store, plan.id, { question, rate, pathCount }).catch(() => {});
}

/** The fingerprint of all that a rate follows from. */
function questionOf(plan: Plan, startYear: number): string {
  const { updatedAtIso: _, ...content } = plan;
  return textFingerprint(
    canonicalJson({
      ...headlineMcRunOptions(plan, DEFAULT_PATH_COUNT, startYear),
      plan: content,
      // The build names this file by its content and that of all it loads, the engine too.
      engine: import.meta.url,
    }),
  );
}
