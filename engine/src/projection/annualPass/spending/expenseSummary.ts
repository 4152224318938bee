import type { LifestyleLayers } from '../../spendingLayers.ts';
import { type SystemCosts, sumOfExpenses, type YearExpenses } from '../yearExpenses.ts';
import type { GuardrailFunding } from './guardrails.ts';

/**
 * What is paid for a year's one-time goals, by classification, and what is not paid because goals
 * are skipped or funded only in part.
 */
export interface GoalFunding {
  readonly oneTimeGoalsFunded: number;
  readonly requiredGoalsFunded: number;
  readonly targetGoalsFunded: number;
  readonly idealGoalsFunded: number;
  readonly excessGoalsFunded: number;
  readonly skippedRequiredNominal: number;
  readonly skippedTargetNominal: number;
  readonly skippedIdealNominal: number;
  readonly skippedExcessNominal: number;
}

export interface ExpenseYear
  extends LifestyleLayers,
    GoalFunding,
    Pick<
      GuardrailFunding,
      | 'discretionaryMultiplier'
      | 'targetLifestyleFunded'
      | 'idealLifestyleFunded'
      | 'excessLifestyleFunded'
    > {
  readonly systemCosts: SystemCosts;
  /** The sum of `systemCosts`, less what policies pay. */
  readonly systemRequired: number;
}

/**
 * The members that end in `Base` contain the lifestyle spending of their layers in full, even if
 * the guardrails hold some of it back.
 */
export interface ExpenseSummary {
  readonly expenses: YearExpenses;
  readonly requiredSpendingBase: number;
  readonly targetSpendingBase: number;
  readonly idealSpendingBase: number;
  readonly excessSpendingBase: number;
}

/** Adds up what a year costs, and what it was meant to cost in each layer of spending. */
export function annualExpenseSummary(year: ExpenseYear): ExpenseSummary {
  const { skippedRequiredNominal, skippedTargetNominal } = year;
  const { skippedIdealNominal, skippedExcessNominal } = year;

  const requiredSpendingBase =
    year.systemRequired + year.requiredLifestyle + year.requiredGoalsFunded;
  const targetSpendingBase =
    year.systemRequired +
    year.requiredLifestyle +
    year.targetLifestyle +
    year.targetGoalsFunded +
    year.requiredGoalsFunded;
  const idealSpendingBase = year.idealLifestyle + year.idealGoalsFunded;
  const excessSpendingBase = year.excessLifestyle + year.excessGoalsFunded;
  const amounts = {
    baseSpending:
      year.requiredLifestyle +
      year.targetLifestyleFunded +
      year.idealLifestyleFunded +
      year.excessLifestyleFunded,
    oneTimeGoals: year.oneTimeGoalsFunded,
    ...year.systemCosts,
  };

  return {
    expenses: {
      ...amounts,
      requiredSpending: requiredSpendingBase + skippedRequiredNominal,
      targetSpending: targetSpendingBase + skippedTargetNominal + skippedRequiredNominal,
      idealSpending: idealSpendingBase + skippedIdealNominal,
      excessSpending: excessSpendingBase + skippedExcessNominal,
      intendedSpending:
        targetSpendingBase +
        idealSpendingBase +
        excessSpendingBase +
        skippedRequiredNominal +
        skippedTargetNominal +
        skippedIdealNominal +
        skippedExcessNominal,
      guardrailFactor: year.discretionaryMultiplier,
      total: sumOfExpenses(amounts),
    },
    requiredSpendingBase,
    targetSpendingBase,
    idealSpendingBase,
    excessSpendingBase,
  };
}
