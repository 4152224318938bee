import type { OneTimeGoal } from '../../../model/expenses.ts';
import type { GoalOutcome, GoalScheduler } from '../../goalScheduler.ts';
import type { GoalOutcomeSite } from '../ledger/cashFlowYearSites.ts';
import type { YearFacts } from '../yearFacts.ts';
import type { GoalFunding } from './expenseSummary.ts';
import type { GuardrailFunding } from './guardrails.ts';

export interface GoalFundingYear
  extends Pick<YearFacts, 'year' | 'inflFactor' | 'anyAlive'>,
    Pick<GuardrailFunding, 'cutting' | 'canPullForwardGoals' | 'remainingUpsideBudget'> {
  readonly oneTimeGoals: readonly OneTimeGoal[];
  /** Absent if the `flexibility` of every goal is `fixed`. */
  readonly goalScheduler?: GoalScheduler | undefined;
  readonly commitGoalOutcome?: ((outcome: GoalOutcomeSite) => void) | undefined;
}

/**
 * The outcomes of the year's goals, if there is a scheduler. The members from `funded` to `skipped`
 * count goals. The others are dollars.
 */
export interface GoalOutcomeCounts {
  funded: number;
  partiallyFunded: number;
  deferred: number;
  skipped: number;
  fundedAmount: number;
  unfundedAmount: number;
}

export interface OneTimeGoalFunding extends GoalFunding {
  readonly goalOutcomeCounts: Readonly<GoalOutcomeCounts>;
}

/** Pays the year's one-time goals. Guardrails may bring them forward, put them off or drop them. */
export function annualOneTimeGoalFundingPhase(year: GoalFundingYear): OneTimeGoalFunding {
  const funded = { required: 0, target: 0, ideal: 0, excess: 0 };
  const skipped = { required: 0, target: 0, ideal: 0, excess: 0 };
  const counts: GoalOutcomeCounts = {
    funded: 0,
    partiallyFunded: 0,
    deferred: 0,
    skipped: 0,
    fundedAmount: 0,
    unfundedAmount: 0,
  };
  let oneTimeGoalsFunded = 0;
  for (const goal of year.anyAlive ? outcomesOfYear(year) : []) {
    const { classification, outcome, amountNominal, fundedNominal } = goal;
    if (year.goalScheduler) counts[outcome] += 1;
    if (outcome === 'deferred') continue;
    const unfunded = outcome === 'skipped' ? amountNominal : goal.unfundedNominal;
    oneTimeGoalsFunded += fundedNominal;
    funded[classification] += fundedNominal;
    skipped[classification] += unfunded;
    if (year.goalScheduler) {
      counts.fundedAmount += fundedNominal;
      counts.unfundedAmount += unfunded;
    }
    const requested = fundedNominal + unfunded;
    year.commitGoalOutcome?.({
      goalId: goal.id,
      classification,
      outcome,
      requested,
      fundedNominal,
    });
  }
  return {
    oneTimeGoalsFunded,
    requiredGoalsFunded: funded.required,
    targetGoalsFunded: funded.target,
    idealGoalsFunded: funded.ideal,
    excessGoalsFunded: funded.excess,
    skippedRequiredNominal: skipped.required,
    skippedTargetNominal: skipped.target,
    skippedIdealNominal: skipped.ideal,
    skippedExcessNominal: skipped.excess,
    goalOutcomeCounts: counts,
  };
}

function outcomesOfYear(year: GoalFundingYear): readonly GoalOutcome[] {
  const { inflFactor, cutting, canPullForwardGoals: canPullForward } = year;
  if (year.goalScheduler) {
    const availableBudget = cutting ? 0 : canPullForward ? year.remainingUpsideBudget : null;
    const context = { inflFactor, cutting, canPullForward, availableBudget };
    return year.goalScheduler.planYear(year.year, context).results;
  }
  return year.oneTimeGoals
    .filter((goal) => goal.year === year.year)
    .map(({ id, amount, classification = 'target' }) => {
      const amountNominal = amount * inflFactor;
      const fundedNominal = amountNominal;
      return {
        id,
        classification,
        outcome: 'funded',
        amountNominal,
        fundedNominal,
        unfundedNominal: 0,
      };
    });
}
