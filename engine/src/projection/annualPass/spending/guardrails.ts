import type { OneTimeGoal, SpendingPolicy } from '../../../model/expenses.ts';
import type { LifestyleLayers } from '../../spendingLayers.ts';
import type { RunState } from '../runState.ts';
import type { YearFacts } from '../yearFacts.ts';

/** The state that the guardrails pass on from year to year. */
export type GuardrailState = Readonly<
  Pick<RunState, 'discretionaryMultiplier' | 'startingWithdrawalRate' | 'startingRealPortfolio'>
>;

export interface GuardrailYear
  extends LifestyleLayers,
    GuardrailState,
    Pick<YearFacts, 'year' | 'inflFactor' | 'anyAlive'> {
  readonly guardrailsActive: boolean;
  /** Whether the guardrails watch the portfolio's value instead of the withdrawal rate. */
  readonly riskBasedGuardrails: boolean;
  readonly guardrailPolicy: Readonly<Partial<SpendingPolicy>>;
  /** The costs besides lifestyle, goals and income taxes, such as debts and property costs. */
  readonly systemRequired: number;
  readonly oneTimeGoals: readonly OneTimeGoal[];
  readonly isGoalResolved: (goalId: string) => boolean;
  readonly balances: RunState['balances'];
  /** In the order of `balances`. */
  readonly startOfYearBalances: readonly number[];
}

export type GuardrailAction = 'cut' | 'raise' | 'hold';

export interface GuardrailFunding extends GuardrailState {
  readonly guardrailAction: GuardrailAction;
  readonly targetLifestyleFunded: number;
  readonly idealLifestyleFunded: number;
  readonly excessLifestyleFunded: number;
  readonly cutting: boolean;
  readonly canPullForwardGoals: boolean;
  /** What is left for goals that are brought forward. */
  readonly remainingUpsideBudget: number;
}

const DEFAULT_UPPER_GUARDRAIL_PCT = 120;
const DEFAULT_LOWER_GUARDRAIL_PCT = 80;
const DEFAULT_ADJUSTMENT_PCT = 10;

/** Multipliers that differ by no more than this count as equal. */
const SAME_MULTIPLIER = 1e-9;

/** How much of a year's discretionary spending is funded, after years that went well or badly. */
export function annualGuardrailFundingPlan(year: GuardrailYear): GuardrailFunding {
  const { targetLifestyle, idealLifestyle, excessLifestyle } = year;
  if (!year.guardrailsActive) return everythingFunded(year);

  const upside = idealLifestyle + excessLifestyle;
  const stepBasis = Math.max(targetLifestyle, upside, 1);
  // Even if raises are allowed, the maximum is 1 for a plan without spending above its target and
  // without goals that could be brought forward.
  const mayRaiseAboveTarget = year.guardrailPolicy.allowRaisesAboveTarget ?? true;
  const maxMultiplier = mayRaiseAboveTarget ? 1 + (upside + earlyGoalCosts(year)) / stepBasis : 1;
  const decision = year.anyAlive ? decide(year, maxMultiplier) : unchanged(year);

  const { discretionaryMultiplier, guardrailAction } = decision;
  const upsideBudget = Math.max(0, discretionaryMultiplier - 1) * stepBasis;
  const idealLifestyleFunded = Math.min(idealLifestyle, upsideBudget);
  const excessLifestyleFunded = Math.min(excessLifestyle, upsideBudget - idealLifestyleFunded);
  const cutting = discretionaryMultiplier < 1 - SAME_MULTIPLIER;
  return {
    ...decision,
    targetLifestyleFunded: targetLifestyle * Math.min(1, discretionaryMultiplier),
    idealLifestyleFunded,
    excessLifestyleFunded,
    cutting,
    canPullForwardGoals:
      !cutting && (guardrailAction === 'raise' || discretionaryMultiplier > 1 + SAME_MULTIPLIER),
    remainingUpsideBudget: upsideBudget - idealLifestyleFunded - excessLifestyleFunded,
  };
}

function everythingFunded(year: GuardrailYear): GuardrailFunding {
  return {
    ...unchanged(year),
    targetLifestyleFunded: year.targetLifestyle,
    idealLifestyleFunded: year.idealLifestyle,
    excessLifestyleFunded: year.excessLifestyle,
    cutting: false,
    canPullForwardGoals: false,
    remainingUpsideBudget: 0,
  };
}

type GuardrailDecision = GuardrailState & Pick<GuardrailFunding, 'guardrailAction'>;

function unchanged(year: GuardrailState): GuardrailDecision {
  const { discretionaryMultiplier, startingWithdrawalRate, startingRealPortfolio } = year;
  return {
    discretionaryMultiplier,
    startingWithdrawalRate,
    startingRealPortfolio,
    guardrailAction: 'hold',
  };
}

/** What the goals cost that could be brought forward into this year. */
function earlyGoalCosts({ oneTimeGoals, isGoalResolved, year, inflFactor }: GuardrailYear): number {
  let costs = 0;
  for (const goal of oneTimeGoals) {
    const { flexibility = 'fixed', earliestYear = goal.year } = goal;
    if (flexibility === 'fixed' || year < earliestYear || year >= goal.year) continue;
    if (!isGoalResolved(goal.id)) costs += goal.amount * inflFactor;
  }
  return costs;
}

/**
 * Compares the year with the first one that had a portfolio, and cuts or raises spending
 * accordingly.
 */
function decide(year: GuardrailYear, maxMultiplier: number): GuardrailDecision {
  const { guardrailPolicy: policy } = year;
  let { startingWithdrawalRate, startingRealPortfolio } = year;
  let wanted: GuardrailAction;
  const portfolio = startOfYearPortfolio(year);
  if (year.riskBasedGuardrails) {
    const realPortfolio = portfolio / year.inflFactor;
    if (portfolio > 0) startingRealPortfolio ??= realPortfolio;
    wanted = actionForPortfolio(partOfStart(realPortfolio, startingRealPortfolio), policy);
  } else {
    const spending = year.systemRequired + year.requiredLifestyle + year.targetLifestyle;
    const rate = portfolio > 0 ? spending / portfolio : Number.NaN;
    if (portfolio > 0) startingWithdrawalRate ??= rate;
    wanted = actionForRate(partOfStart(rate, startingWithdrawalRate), policy);
  }

  const inRange = (multiplier: number) => Math.min(Math.max(multiplier, 0), maxMultiplier);
  const previous = inRange(year.discretionaryMultiplier);
  const step = (policy.adjustmentPct ?? DEFAULT_ADJUSTMENT_PCT) / 100;
  const discretionaryMultiplier = inRange(previous + DIRECTION[wanted] * step);
  const isSame = Math.abs(discretionaryMultiplier - previous) <= SAME_MULTIPLIER;
  return {
    discretionaryMultiplier,
    startingWithdrawalRate,
    startingRealPortfolio,
    guardrailAction: isSame ? 'hold' : wanted,
  };
}

const DIRECTION: Readonly<Record<GuardrailAction, number>> = { cut: -1, hold: 0, raise: 1 };

function startOfYearPortfolio({ balances, startOfYearBalances }: GuardrailYear): number {
  if (startOfYearBalances.length !== balances.length) {
    throw new Error('Guardrail opening balances lost positional alignment');
  }
  return startOfYearBalances.reduce((total, balance) => total + balance, 0);
}

/**
 * `current` as a fraction of `start`. If `start` is 0 or one of them is not known, the result is
 * NaN, which crosses no guardrail.
 */
function partOfStart(current: number, start: number | null): number {
  return start !== null && start > 0 ? current / start : Number.NaN;
}

function actionForRate(
  partOfStartingRate: number,
  {
    upperGuardrailPct = DEFAULT_UPPER_GUARDRAIL_PCT,
    lowerGuardrailPct = DEFAULT_LOWER_GUARDRAIL_PCT,
  }: GuardrailYear['guardrailPolicy'],
): GuardrailAction {
  if (partOfStartingRate > upperGuardrailPct / 100) return 'cut';
  return partOfStartingRate < lowerGuardrailPct / 100 ? 'raise' : 'hold';
}

/** A threshold that has not been computed yet is never crossed. */
function actionForPortfolio(
  partOfStartingPortfolio: number,
  {
    lowerBalanceThresholdPct = 0,
    upperBalanceThresholdPct = Number.POSITIVE_INFINITY,
  }: GuardrailYear['guardrailPolicy'],
): GuardrailAction {
  if (lowerBalanceThresholdPct >= upperBalanceThresholdPct) return 'hold';
  if (partOfStartingPortfolio < lowerBalanceThresholdPct / 100) return 'cut';
  return partOfStartingPortfolio > upperBalanceThresholdPct / 100 ? 'raise' : 'hold';
}
