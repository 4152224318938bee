import { useState } from 'react';
import type { Plan, SpendingPolicy } from '#engine/model/plan.ts';
import {
  DEFAULT_TARGET_SUCCESS_LOWER_PCT,
  DEFAULT_TARGET_SUCCESS_UPPER_PCT,
  type RiskBasedGuardrailSolution,
} from '#engine/montecarlo/riskBasedGuardrails.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { errorText } from '../../explain/errorText.ts';
import { usePlan } from '../../form/planContext.ts';
import { headlineMcRunOptions } from '../../headline/headlineSettings.ts';
import { askPlanner } from '../../plannerWorker/askPlanner.ts';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';

/** Fewer paths than the headline figure uses, because one solve may run them about fifty times. */
const THRESHOLD_SOLVE_PATH_COUNT = 200;

export interface ThresholdSolve {
  readonly solving: boolean;
  readonly error: string | null;
  /** The latest result. Null again once the success band is edited. */
  readonly solution: RiskBasedGuardrailSolution | null;
  readonly solve: () => Promise<void>;
  readonly clear: () => void;
}

/** Finds the balances at which risk-based guardrails act, and stores them in the plan. */
export function useThresholdSolve(): ThresholdSolve {
  const { plan, update } = usePlan();
  const soundPlan = useSoundPlan();
  const [solving, setSolving] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [solution, setSolution] = useState<RiskBasedGuardrailSolution | null>(null);

  const solve = async () => {
    if (plan !== soundPlan) {
      setError('An entry of this plan has to be put right first. Then solve again.');
      return;
    }
    setSolving(true);
    setError(null);
    const startYear = projectionStartYear(plan, new Date());
    try {
      const answer = await askPlanner(
        'riskBasedGuardrails',
        headlineMcRunOptions(plan, THRESHOLD_SOLVE_PATH_COUNT, startYear),
        { errorLabel: 'Risk-based guardrail solver failed' },
      );
      let isWanted = false;
      update((draft) => {
        isWanted = asksTheSame(draft, plan);
        if (isWanted) storeThresholds(draft.expenses.spendingPolicy, answer);
      });
      if (isWanted) setSolution(answer);
    } catch (reason) {
      setError(errorText(reason));
    } finally {
      setSolving(false);
    }
  };

  return { solving, error, solution, solve, clear: () => setSolution(null) };
}

export function successBandOf(policy: Partial<SpendingPolicy> = {}) {
  return {
    lower: policy.targetSuccessLowerPct ?? DEFAULT_TARGET_SUCCESS_LOWER_PCT,
    upper: policy.targetSuccessUpperPct ?? DEFAULT_TARGET_SUCCESS_UPPER_PCT,
  };
}

/**
 * Whether a result for the plan `then` still applies to `now`. During the solve, the user may have
 * opened another plan, or changed the policy or its success band.
 */
function asksTheSame(now: Plan, then: Plan): boolean {
  const [policy, policyThen] = [now.expenses.spendingPolicy, then.expenses.spendingPolicy];
  const [band, bandThen] = [successBandOf(policy), successBandOf(policyThen)];
  return (
    now.id === then.id &&
    policy?.mode === policyThen?.mode &&
    band.lower === bandThen.lower &&
    band.upper === bandThen.upper
  );
}

function storeThresholds(
  policy: SpendingPolicy | undefined,
  { lower, upper, seed }: RiskBasedGuardrailSolution,
): void {
  if (!policy) return;
  dropThresholds(policy);
  if (lower) policy.lowerBalanceThresholdPct = lower.balancePct;
  if (upper) policy.upperBalanceThresholdPct = upper.balancePct;
  if (lower || upper) policy.balanceThresholdSeed = seed;
}

/** Deletes the thresholds, which are valid only for the success band they were solved for. */
export function dropThresholds(policy: SpendingPolicy): void {
  delete policy.lowerBalanceThresholdPct;
  delete policy.upperBalanceThresholdPct;
  delete policy.balanceThresholdSeed;
}
