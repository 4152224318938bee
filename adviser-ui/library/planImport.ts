import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import type { Plan } from '#engine/model/plan.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { cloneAsUserPlan } from '#planner-ui/plans/planChecks.ts';
import { cutToUnits, PLAN_NAME_MAX_LENGTH } from '#planner-ui/plans/planNames.ts';

/** An imported plan, and the library's plan with the same id, whichever household has it. */
export interface ImportConflict {
  readonly incoming: Plan;
  readonly existing: PlanSummary;
}

export type ConflictResolution = 'skip' | 'replace' | 'keep-both';

export interface PlanImportCounts {
  readonly imported: number;
  readonly replaced: number;
  readonly keptBoth: number;
  readonly skipped: number;
  /** The reasons why plans could not be stored, one for each such plan. */
  readonly refusals: readonly string[];
}

export const NOTHING_IMPORTED: PlanImportCounts = {
  imported: 0,
  replaced: 0,
  keptBoth: 0,
  skipped: 0,
  refusals: [],
};

export const IMPORTED_COPY_SUFFIX = ' (imported)';

export function partitionImport(
  incoming: readonly Plan[],
  existing: readonly PlanSummary[],
): { readonly clean: readonly Plan[]; readonly conflicts: readonly ImportConflict[] } {
  const byId = new Map(existing.map((plan) => [plan.id, plan]));
  const clean: Plan[] = [];
  const conflicts: ImportConflict[] = [];
  for (const plan of incoming) {
    const known = byId.get(plan.id);
    if (known) conflicts.push({ incoming: plan, existing: known });
    else clean.push(plan);
  }
  return { clean, conflicts };
}

/** Returns the plan to store, or null if the plan is skipped. */
export function resolveConflict(
  { incoming }: ImportConflict,
  resolution: ConflictResolution,
  freshId: string,
): { readonly plan: Plan; readonly outcome: 'replaced' | 'kept-both' } | null {
  if (resolution === 'skip') return null;
  if (resolution === 'replace') return { plan: incoming, outcome: 'replaced' };
  const room = PLAN_NAME_MAX_LENGTH - IMPORTED_COPY_SUFFIX.length;
  const name = `${cutToUnits(incoming.name, room)}${IMPORTED_COPY_SUFFIX}`;
  return { plan: cloneAsUserPlan(incoming, { name, newId: () => freshId }), outcome: 'kept-both' };
}

/** "Imported 3 plans, replaced 1, skipped 2 from plans.json." */
export function summarizeImport(counts: PlanImportCounts, fileName: string): string {
  const { imported, replaced, keptBoth, skipped, refusals } = counts;
  const reasons = [...new Set(refusals)].join(', ');
  const parts = [
    imported > 0 && `imported ${countOf(imported, 'plan')}`,
    replaced > 0 && `replaced ${replaced}`,
    keptBoth > 0 && `kept both for ${keptBoth}`,
    skipped > 0 && `skipped ${skipped}`,
    refusals.length > 0 && `could not store ${refusals.length} (${reasons})`,
  ].filter((part) => part !== false);
  const sentence = parts.join(', ') || 'nothing to import';
  return `${sentence.charAt(0).toUpperCase()}${sentence.slice(1)} from ${fileName}.`;
}
