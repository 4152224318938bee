import type { JsonRecord } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import { applyScenarioPatch } from '../scenarios/applyScenario.ts';

/** A proposed change to a plan, to be compared with the plan as it is. */
export interface DecisionCandidate {
  readonly id: string;
  /** How the candidate was found, such as `heuristic` or `search`. */
  readonly source: string;
  readonly category: string;
  readonly label: string;
  readonly explanation: string;
  readonly planPatch?: JsonRecord;
  /** Takes the place of the plan's conversion strategy. */
  readonly conversions?: readonly YearConversion[];
  readonly retirementActionReadiness?: RetirementActionReadiness;
  readonly metadata?: unknown;
}

/** The amount that the whole household converts to Roth accounts in a year. */
export interface YearConversion {
  readonly year: number;
  readonly amount: number;
}

/**
 * Whether a candidate names the people and accounts of all conversions, withdrawals and gifts that
 * it adds. Only then can the household carry it out.
 */
export type RetirementActionReadiness =
  | { readonly state: 'identityComplete'; readonly actionRequestIds: readonly string[] }
  | { readonly state: 'exploratoryNonActionable'; readonly reason: string };

export type CandidatePlan =
  { readonly ok: true; readonly plan: Plan } | { readonly ok: false; readonly error: string };

export function planForCandidate(
  plan: Plan,
  { planPatch, conversions }: Pick<DecisionCandidate, 'planPatch' | 'conversions'>,
): CandidatePlan {
  let changed = plan;
  if (planPatch !== undefined) {
    const applied = applyScenarioPatch(plan, planPatch);
    if (!applied.ok) {
      const issues = applied.issues.join('; ');
      return { ok: false, error: `This candidate can't be applied to the plan: ${issues}` };
    }
    changed = applied.plan;
  }
  if (conversions !== undefined) changed = withOptimizedConversions(changed, conversions);
  return { ok: true, plan: changed };
}

/**
 * Replaces the plan's conversion strategy. All other parts of the plan stay the same objects, so
 * that results cached for them still apply.
 */
export function withOptimizedConversions(
  plan: Plan,
  conversions: readonly YearConversion[],
  optimizedAtIso?: string,
): Plan {
  const rothConversion = {
    mode: 'optimized' as const,
    conversions: [...conversions],
    ...(optimizedAtIso !== undefined && { optimizedAtIso }),
  };
  return { ...plan, strategies: { ...plan.strategies, rothConversion } };
}
