import { startingInvestableOf } from '../decisions/spendingSolver.ts';
import { createMarketModel, type MarketModelConfig } from '../markets/createMarketModel.ts';
import { isLogicalBalanceAccount } from '../model/accountIdentity.ts';
import type { Account } from '../model/accounts.ts';
import type { Plan } from '../model/planSchema.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { type MonteCarloRunOptions, runMonteCarloPaths } from './monteCarloPaths.ts';

export interface GuardrailRequest
  extends Omit<MonteCarloRunOptions, 'taxCalculator' | 'model' | 'firstPathIndex' | 'onPathDone'> {
  readonly plan: Plan;
  readonly model: MarketModelConfig;
}

/** The balances at which a plan's chance of success leaves the band that its household wants. */
export interface RiskBasedGuardrailSolution {
  readonly startingInvestable: number;
  readonly successAtCurrent: number;
  readonly lowerBandPct: number;
  readonly upperBandPct: number;
  readonly lower: BalanceThreshold | null;
  readonly lowerOutcome: ThresholdOutcome;
  readonly upper: BalanceThreshold | null;
  readonly upperOutcome: ThresholdOutcome;
  /**
   * The change of spending that brings the chance of success at the threshold back to the middle of
   * the band. A raise at most doubles spending. Null if there is no threshold or no base spending,
   * or if the deepest allowed cut is not enough.
   */
  readonly suggestedCut: SpendingAdjustment | null;
  readonly suggestedRaise: SpendingAdjustment | null;
  readonly pathCount: number;
  readonly seed: number;
}

type ThresholdOutcome = 'solved' | 'always-above-band' | 'never-reaches-band';

export interface BalanceThreshold {
  /** The threshold as a fraction of today's balances. */
  readonly balanceFrac: number;
  readonly balancePct: number;
  readonly successAtThreshold: number;
}

export interface SpendingAdjustment {
  readonly spendingMultiplier: number;
  readonly annualDollars: number;
  readonly monthlyDollars: number;
  readonly successAfter: number;
}

export const DEFAULT_TARGET_SUCCESS_LOWER_PCT = 70;
export const DEFAULT_TARGET_SUCCESS_UPPER_PCT = 95;
const MIN_BALANCE_FRAC = 0.05;
const MAX_BALANCE_FRAC = 5;
const BISECTION_ITERATIONS = 12;
const DEEPEST_CUT = 0.3;
const HIGHEST_RAISE = 2;

export function solveRiskBasedGuardrails(
  request: GuardrailRequest,
  onProbeDone?: (completed: number) => void,
): RiskBasedGuardrailSolution {
  const { plan, seed, pathCount } = request;
  const {
    targetSuccessLowerPct: lowerBandPct = DEFAULT_TARGET_SUCCESS_LOWER_PCT,
    targetSuccessUpperPct: upperBandPct = DEFAULT_TARGET_SUCCESS_UPPER_PCT,
  } = plan.expenses.spendingPolicy ?? {};
  if (lowerBandPct >= upperBandPct) {
    throw new RangeError(
      `The success band is inverted (${lowerBandPct}–${upperBandPct}%): the cut edge must be below the raise edge.`,
    );
  }
  const successOf = successProbe(request, onProbeDone);
  const target = (lowerBandPct + upperBandPct) / 2 / 100;
  const successAtCurrent = successOf(1, 1);
  const lower = crossing(lowerBandPct / 100, successOf);
  const upper = crossing(upperBandPct / 100, successOf);
  const { baseAnnual } = plan.expenses;
  const adjustmentAt = (
    { threshold }: Crossing,
    adjust: (successWith: (multiplier: number) => number) => AdjustedSpending | null,
  ): SpendingAdjustment | null => {
    if (threshold === null || baseAnnual <= 0) return null;
    const adjusted = adjust((multiplier) => successOf(threshold.balanceFrac, multiplier));
    if (adjusted === null) return null;
    const annualDollars = Math.abs(1 - adjusted.spendingMultiplier) * baseAnnual;
    return { ...adjusted, annualDollars, monthlyDollars: annualDollars / 12 };
  };
  return {
    startingInvestable: startingInvestableOf(plan),
    successAtCurrent,
    lowerBandPct,
    upperBandPct,
    lower: lower.threshold,
    lowerOutcome: lower.outcome,
    upper: upper.threshold,
    upperOutcome: upper.outcome,
    suggestedCut: adjustmentAt(lower, (success) => cutSpending(plan, target, success)),
    suggestedRaise: adjustmentAt(upper, (success) => raiseSpending(target, success)),
    pathCount,
    seed,
  };
}

type SuccessOf = (balanceFrac: number, spendingMultiplier: number) => number;

/**
 * Returns the chance of success for any balance and spending. Every probe uses the same markets.
 * Spending follows no guardrails, because they would hide the effect that is asked for.
 */
function successProbe(
  { plan, model: config, ...run }: GuardrailRequest,
  onProbeDone: ((completed: number) => void) | undefined,
): SuccessOf {
  const taxCalculator = taxCalculatorFor(plan);
  const { spendingPolicy: _, ...expenses } = plan.expenses;
  const known = new Map<string, number>();
  return (balanceFrac, spendingMultiplier) => {
    const key = `${balanceFrac.toFixed(6)} ${spendingMultiplier}`;
    const before = known.get(key);
    if (before !== undefined) return before;
    const baseAnnual = expenses.baseAnnual * spendingMultiplier;
    const variant = {
      ...scaleInvestableBalances(plan, balanceFrac),
      expenses: { ...expenses, baseAnnual },
    };
    const model = createMarketModel(config);
    const { paths } = runMonteCarloPaths(variant, { ...run, taxCalculator, model });
    const lasting = paths.filter(({ depletionYear }) => depletionYear === null).length;
    const success = paths.length > 0 ? lasting / paths.length : 0;
    known.set(key, success);
    onProbeDone?.(known.size);
    return success;
  };
}

interface Crossing {
  readonly threshold: BalanceThreshold | null;
  readonly outcome: ThresholdOutcome;
}

/** The smallest share of today's balances that is known to reach a chance of success. */
function crossing(target: number, successOf: SuccessOf): Crossing {
  if (successOf(MIN_BALANCE_FRAC, 1) >= target) {
    return { threshold: null, outcome: 'always-above-band' };
  }
  if (successOf(MAX_BALANCE_FRAC, 1) < target) {
    return { threshold: null, outcome: 'never-reaches-band' };
  }
  const [, balanceFrac] = bisected(
    MIN_BALANCE_FRAC,
    MAX_BALANCE_FRAC,
    (middle) => successOf(middle, 1) < target,
  );
  return {
    threshold: {
      balanceFrac,
      balancePct: balanceThresholdPct(balanceFrac),
      successAtThreshold: successOf(balanceFrac, 1),
    },
    outcome: 'solved',
  };
}

/** Narrows the range to the point where `belongsBelow` turns false. */
function bisected(
  from: number,
  to: number,
  belongsBelow: (middle: number) => boolean,
): [lower: number, upper: number] {
  let [lower, upper] = [from, to];
  for (let step = 0; step < BISECTION_ITERATIONS; step += 1) {
    const middle = (lower + upper) / 2;
    if (belongsBelow(middle)) lower = middle;
    else upper = middle;
  }
  return [lower, upper];
}

type AdjustedSpending = Pick<SpendingAdjustment, 'spendingMultiplier' | 'successAfter'>;

function cutSpending(
  { expenses }: Plan,
  target: number,
  successWith: (multiplier: number) => number,
): AdjustedSpending | null {
  const { requiredAnnual = 0, baseAnnual } = expenses;
  const deepest = Math.max(DEEPEST_CUT, Math.min(1, requiredAnnual / baseAnnual));
  if (successWith(deepest) < target) return null;
  return mostSpending(deepest, 1, target, successWith);
}

function raiseSpending(
  target: number,
  successWith: (multiplier: number) => number,
): AdjustedSpending {
  const successAtHighest = successWith(HIGHEST_RAISE);
  return successAtHighest > target
    ? { spendingMultiplier: HIGHEST_RAISE, successAfter: successAtHighest }
    : mostSpending(1, HIGHEST_RAISE, target, successWith);
}

function mostSpending(
  from: number,
  to: number,
  target: number,
  successWith: (multiplier: number) => number,
): AdjustedSpending {
  const [spendingMultiplier] = bisected(from, to, (middle) => successWith(middle) >= target);
  return { spendingMultiplier, successAfter: successWith(spendingMultiplier) };
}

/** Converts a fraction of the portfolio to the percentage that plans store. */
export function balanceThresholdPct(balanceFrac: number): number {
  if (!(balanceFrac > 0 && balanceFrac < Number.POSITIVE_INFINITY)) {
    throw new RangeError(
      `A balance threshold must be a positive finite fraction of the portfolio; got ${balanceFrac}.`,
    );
  }
  return Math.round(balanceFrac * 1_000) / 10;
}

export function scaleInvestableBalances(plan: Plan, balanceFrac: number): Plan {
  return { ...plan, accounts: plan.accounts.map((account) => scaled(account, balanceFrac)) };
}

/**
 * The amounts to scale. The basis changes with the balance, so that the same fraction of a
 * withdrawal is taxed.
 */
const SCALED = ['balance', 'costBasis', 'contributionBasis', 'nondeductibleBasis'];

function scaled(account: Account, factor: number): Account {
  if (!isLogicalBalanceAccount(account)) return account;
  const amounts = Object.entries(account)
    .filter(([member, value]) => SCALED.includes(member) && typeof value === 'number')
    .map(([member, value]) => [member, Number(value) * factor]);
  return { ...account, ...Object.fromEntries(amounts) };
}
