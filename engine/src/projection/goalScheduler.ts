import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS } from '../model/exactCents.ts';
import type { OneTimeGoal, SpendingClassification } from '../model/expenses.ts';
import { setRestorer } from './annualPass/containerRestorers.ts';

/** A one-time goal with defaults for everything that the plan does not state. */
export interface SchedulableGoal {
  readonly id: string;
  readonly classification: SpendingClassification;
  readonly flexibility: 'fixed' | 'movable' | 'skippable';
  readonly earliestYear: number;
  readonly targetYear: number;
  readonly latestYear: number;
  readonly priority: number;
  readonly order: number;
  readonly amountTodayDollars: number;
  readonly minFundingPct: number;
  readonly allowPartialFunding: boolean;
}

/** `order` is the goal's place in the plan's list. */
export function toSchedulableGoal(goal: OneTimeGoal, order: number): SchedulableGoal {
  const { year, flexibility = 'fixed' } = goal;
  return {
    id: goal.id,
    classification: goal.classification ?? 'target',
    flexibility,
    earliestYear: Math.min(goal.earliestYear ?? year, year),
    targetYear: year,
    latestYear: Math.max(goal.latestYear ?? year, year),
    priority: goal.priority ?? order,
    order,
    amountTodayDollars: goal.amount,
    minFundingPct: goal.minFundingPct ?? (flexibility === 'skippable' ? 0 : 100),
    allowPartialFunding: goal.allowPartialFunding ?? false,
  };
}

/** What the goals of a year depend on: inflation, and the state of the spending guardrails. */
export interface GoalYear {
  /** Converts today's dollars to those of the year. */
  readonly inflFactor: number;
  readonly cutting: boolean;
  readonly canPullForward: boolean;
  /**
   * The most that flexible goals may cost together if they are not due yet, or if the year is
   * `cutting`. Null if there is no limit.
   */
  readonly availableBudget: number | null;
}

export interface GoalOutcome {
  readonly id: string;
  readonly classification: SpendingClassification;
  readonly outcome: 'funded' | 'partiallyFunded' | 'deferred' | 'skipped';
  /** The cost of the whole goal. Like the next two amounts, it is in the year's dollars. */
  readonly amountNominal: number;
  readonly fundedNominal: number;
  /** What a partial funding leaves unpaid. */
  readonly unfundedNominal: number;
}

export interface GoalScheduler {
  /** Whether a goal is decided for good: paid, partly paid or given up. */
  isResolved(id: string): boolean;
  planYear(
    year: number,
    context: GoalYear,
  ): { readonly results: readonly GoalOutcome[]; readonly remainingBudget: number | null };
  /** Remembers which goals are decided. Returns a function that restores this state. */
  capture(): () => void;
}

const CLASSIFICATION_RANK: Readonly<Record<SpendingClassification, number>> = {
  required: 0,
  target: 1,
  ideal: 2,
  excess: 3,
};

/**
 * Decides year by year which goals are paid, postponed or given up. The scheduler remembers the
 * goals that are decided, so another run of the plan needs a new one, or the state that `capture`
 * saved.
 */
export function createGoalScheduler(goals: readonly SchedulableGoal[]): GoalScheduler {
  const inOrder = goals.toSorted(
    (a, b) =>
      CLASSIFICATION_RANK[a.classification] - CLASSIFICATION_RANK[b.classification] ||
      a.priority - b.priority ||
      a.order - b.order,
  );
  const resolved = new Set<string>();
  return {
    isResolved: (id) => resolved.has(id),
    planYear(year, context) {
      let remainingBudget = context.availableBudget;
      const results: GoalOutcome[] = [];
      for (const goal of inOrder) {
        if (resolved.has(goal.id) || !isConsidered(goal, year, context.canPullForward)) continue;
        const budget = isBudgeted(goal, year, context) ? remainingBudget : null;
        const outcome = outcomeInYear(goal, year, context.inflFactor, budget);
        results.push(outcome);
        if (outcome.outcome !== 'deferred') resolved.add(goal.id);
        if (budget !== null) remainingBudget = Math.max(0, budget - outcome.fundedNominal);
      }
      return { results, remainingBudget };
    },
    capture: () => setRestorer(resolved),
  };
}

function isConsidered(goal: SchedulableGoal, year: number, canPullForward: boolean): boolean {
  if (goal.flexibility === 'fixed') return year === goal.targetYear;
  const opens = canPullForward ? goal.earliestYear : goal.targetYear;
  return year >= opens && year <= goal.latestYear;
}

/**
 * Whether the budget limits a goal. It limits flexible goals that are not due yet and, while the
 * guardrails cut spending, also those that are due.
 */
function isBudgeted(goal: SchedulableGoal, year: number, { cutting }: GoalYear): boolean {
  return goal.flexibility !== 'fixed' && (cutting || year < goal.targetYear);
}

function outcomeInYear(
  goal: SchedulableGoal,
  year: number,
  inflFactor: number,
  budget: number | null,
): GoalOutcome {
  const amountNominal = goal.amountTodayDollars * inflFactor;
  const outcome = (kind: GoalOutcome['outcome'], fundedNominal: number): GoalOutcome => ({
    id: goal.id,
    classification: goal.classification,
    outcome: kind,
    amountNominal,
    fundedNominal,
    unfundedNominal: kind === 'partiallyFunded' ? amountNominal - fundedNominal : 0,
  });
  const isCovered =
    budget === null || amountNominal - budget <= ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS;
  if (isCovered) return outcome('funded', amountNominal);
  const reachesMinimum = budget >= (amountNominal * goal.minFundingPct) / 100;
  const isWorthPaying = budget > ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS;
  if (goal.allowPartialFunding && reachesMinimum && isWorthPaying) {
    return outcome('partiallyFunded', budget);
  }
  return outcome(year < goal.latestYear ? 'deferred' : 'skipped', 0);
}
