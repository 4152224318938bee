import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS } from '../model/exactCents.ts';
import type { OneTimeGoal, SpendingClassification } from '../model/expenses.ts';
import { setRestorer } from './annualPass/containerRestorers.ts';

/** A one-time goal with all that its plan leaves unsaid. */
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

/** How the guardrails leave a year to its goals. */
export interface GoalYear {
  /** From today's dollars to the year's. */
  readonly inflFactor: number;
  readonly cutting: boolean;
  readonly canPullForward: boolean;
  /** What flexible goals may cost together. Null: as much as they want. */
  readonly availableBudget: number | null;
}

export interface GoalOutcome {
  readonly id: string;
  readonly classification: SpendingClassification;
  readonly outcome: 'funded' | 'partiallyFunded' | 'deferred' | 'skipped';
  /** The whole goal, in the year's dollars, as the next two. */
  readonly amountNominal: number;
  readonly fundedNominal: number;
  /** What a partial funding leaves unpaid. */
  readonly unfundedNominal: number;
}

export interface GoalScheduler {
  /** Whether nothing more will come of a goal. */
  isResolved(id: string): boolean;
  planYear(
    year: number,
    context: GoalYear,
  ): { readonly results: readonly GoalOutcome[]; readonly remainingBudget: number | null };
  /** Answers with the way back to the goals as they are now. */
  capture(): () => void;
}

const CLASSIFICATION_RANK: Readonly<Record<SpendingClassification, number>> = {
  required: 0,
  target: 1,
  ideal: 2,
  excess: 3,
};

/** Decides year by year which goals are paid, put off or given up. One run of a plan has one. */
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

/** The budget holds back what is not due yet. What is due is paid, unless a year has to save. */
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
