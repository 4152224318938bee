import type { JsonRecord } from '../foundation/jsonValues.ts';
import type { Plan } from '../model/planSchema.ts';
import { applyScenarioPatch } from '../scenarios/patch.ts';

/** A change to a plan, proposed by whoever looks for a better one. */
export interface DecisionCandidate {
  readonly id: string;
  /** Where it comes from, and under which heading it is shown. */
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

/** What a household converts in a year, whoever of it does. */
export interface YearConversion {
  readonly year: number;
  readonly amount: number;
}

/** What a candidate that moves money by name says of its requests. */
export type RetirementActionReadiness =
  | { readonly state: 'identityComplete'; readonly actionRequestIds: readonly string[] }
  | { readonly state: 'exploratoryNonActionable'; readonly reason: string };

export type CandidatePlan =
  { readonly ok: true; readonly plan: Plan } | { readonly ok: false; readonly error: string };

/** The plan as the candidate would have it. */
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

/** All else of the plan is shared, so that what is remembered of its parts still holds. */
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
