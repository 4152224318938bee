import { startingInvestableOf } from '../decisions/spendingSolver.ts';
import type { Plan } from '../model/planSchema.ts';
import { DEFAULT_MONTE_CARLO_SEED } from './monteCarloPaths.ts';

/** The guardrails that a plan has stored, in dollars. */
export type GuardrailThresholdDollars =
  | { readonly status: 'unsolved' }
  | {
      readonly status: 'no-starting-portfolio';
      readonly lowerPct: number | null;
      readonly upperPct: number | null;
    }
  | {
      readonly status: 'anchored';
      readonly base: number;
      readonly lower: number | null;
      readonly upper: number | null;
      /**
       * False if the balance for a cut is not below the one for a raise. Then neither guardrail
       * acts.
       */
      readonly acts: boolean;
    };

/** Null for a plan without risk-based guardrails. */
export function guardrailThresholdDollars(plan: Plan): GuardrailThresholdDollars | null {
  const stored = storedThresholds(plan);
  if (stored === null) return null;
  const { lowerPct, upperPct } = stored;
  if (lowerPct === null && upperPct === null) return { status: 'unsolved' };
  const base = startingInvestableOf(plan);
  if (!(base > 0)) return { status: 'no-starting-portfolio', lowerPct, upperPct };
  const lower = lowerPct === null ? null : (lowerPct / 100) * base;
  const upper = upperPct === null ? null : (upperPct / 100) * base;
  const acts = lower === null || upper === null || lower < upper;
  return { status: 'anchored', base, lower, upper, acts };
}

/**
 * The seed of the random markets for which the stored guardrails were solved. Earlier versions
 * derived it from the plan's id.
 */
export type GuardrailSeedBasis =
  { readonly basis: 'plan-id' | 'default' } | { readonly basis: 'other'; readonly seed: number };

export function guardrailThresholdSeedBasis(plan: Plan): GuardrailSeedBasis | null {
  const stored = storedThresholds(plan);
  if (stored === null || (stored.lowerPct === null && stored.upperPct === null)) return null;
  const { seed } = stored;
  if (seed === undefined) return { basis: 'plan-id' };
  return seed === DEFAULT_MONTE_CARLO_SEED ? { basis: 'default' } : { basis: 'other', seed };
}

function storedThresholds({ expenses: { spendingPolicy: policy } }: Plan) {
  if (policy?.mode !== 'riskBasedGuardrails') return null;
  return {
    lowerPct: policy.lowerBalanceThresholdPct ?? null,
    upperPct: policy.upperBalanceThresholdPct ?? null,
    seed: policy.balanceThresholdSeed,
  };
}
