import * as z from 'zod';
import { sharePct } from './accountCommon.ts';
import { calendarYear, idSchema, nonNegative, wholeNumber } from './fieldKinds.ts';
import { healthcareConfigSchema } from './healthcare.ts';

export const expensePhaseSchema = z.object({
  fromAge: wholeNumber(40, 110),
  /** Multiplies lifestyle spending. */
  multiplier: z.number().min(0).max(3),
});

/** The layers of spending, from what must be funded to what is funded last. */
export const spendingClassificationSchema = z.enum(['required', 'target', 'ideal', 'excess']);

export const goalFlexibilitySchema = z.enum(['fixed', 'movable', 'skippable']);

export const oneTimeGoalSchema = z.object({
  id: idSchema,
  label: z.string().min(1),
  year: calendarYear,
  /** In today's dollars. */
  amount: nonNegative,
  /** Absent: target. */
  classification: z.exactOptional(spendingClassificationSchema),
  /** Absent: fixed. */
  flexibility: z.exactOptional(goalFlexibilitySchema),
  /** The first and last year to which a goal that is not fixed may move. Absent: its own `year`. */
  earliestYear: z.exactOptional(calendarYear),
  latestYear: z.exactOptional(calendarYear),
  /**
   * Among goals of one classification, lower numbers are funded first. Absent: the goal's position
   * in the list.
   */
  priority: z.exactOptional(wholeNumber(Number.MIN_SAFE_INTEGER)),
  /** The least that a partial funding must reach. Absent: 0 for a skippable goal, otherwise 100. */
  minFundingPct: z.exactOptional(sharePct),
  /** Absent: no. */
  allowPartialFunding: z.exactOptional(z.boolean()),
});

/** Amortization-based withdrawals (ABW): spending follows from the balance and the years left. */
export const abwPolicySchema = z.object({
  returnSource: z.enum(['fixed', 'cape', 'tips']),
  fixedRealReturnPct: z.exactOptional(z.number().min(-5).max(12)),
  /** The cyclically adjusted price-earnings ratio (CAPE) of stocks. */
  startingCape: z.exactOptional(z.number().min(5).max(60)),
  equitySharePct: z.exactOptional(sharePct),
  bondRealYieldPct: z.exactOptional(z.number().min(-2).max(8)),
  /** Until the planning age, or the age reached with a chance of 25 or 10 percent. */
  horizon: z.exactOptional(z.enum(['planningAge', 'survival25', 'survival10'])),
  /** Real growth of spending per year. Below 0, more is spent early. */
  tiltPct: z.exactOptional(z.number().min(-5).max(5)),
});

/**
 * How spending reacts to markets. The projection uses standard values for missing settings, but a
 * missing balance threshold is never crossed.
 */
export const spendingPolicySchema = z.object({
  mode: z.enum(['fixedTarget', 'withdrawalRateGuardrails', 'riskBasedGuardrails', 'abw']),
  abw: z.exactOptional(abwPolicySchema),
  /**
   * Spending is cut if the withdrawal rate is above `upperGuardrailPct` percent of the starting
   * rate, and raised if it is below `lowerGuardrailPct` percent.
   */
  upperGuardrailPct: z.exactOptional(z.number().gt(0)),
  lowerGuardrailPct: z.exactOptional(nonNegative),
  /**
   * The chances of success below which spending is to be cut, and above which it is to be raised.
   * They take effect through the balance thresholds.
   */
  targetSuccessLowerPct: z.exactOptional(z.number().min(1).max(99)),
  targetSuccessUpperPct: z.exactOptional(z.number().min(1).max(100)),
  /**
   * The real balances solved for `targetSuccessLowerPct` and `targetSuccessUpperPct`, as
   * percentages of the starting portfolio.
   */
  lowerBalanceThresholdPct: z.exactOptional(z.number().gt(0)),
  upperBalanceThresholdPct: z.exactOptional(z.number().gt(0)),
  balanceThresholdSeed: z
    .exactOptional(wholeNumber(0, 2 ** 32 - 1))
    .describe(
      'The Monte Carlo seed on which the balance thresholds were solved. No projection reads it. ' +
        'Thresholds without it were solved before plan schema version 6, on a seed taken from ' +
        "the plan's id.",
    ),
  /**
   * The size of a cut or raise, as a percentage of discretionary spending. Above the target, it is
   * a percentage of ideal and excess spending if their sum is larger than discretionary spending.
   */
  adjustmentPct: z.exactOptional(sharePct),
  /**
   * Absent: true. Raises above the target also need ideal or excess spending, or a goal to bring
   * forward.
   */
  allowRaisesAboveTarget: z.exactOptional(z.boolean()),
});

/** What the household spends. Amounts are in today's dollars, except in marketplace contracts. */
export const expensePlanSchema = z.object({
  /**
   * The cost of the intended lifestyle. One-time goals, healthcare, care, insurance premiums, debts,
   * taxes and the costs of property are added to it.
   */
  baseAnnual: nonNegative,
  /** The part of `baseAnnual` that no guardrail cuts. Absent: all of it. */
  requiredAnnual: z.exactOptional(nonNegative),
  /** Spending that the household wishes for in addition to `baseAnnual`. */
  idealAnnual: z.exactOptional(nonNegative),
  /** Spending in addition to `idealAnnual`. It is funded last. */
  excessAnnual: z.exactOptional(nonNegative),
  phases: z.array(expensePhaseSchema),
  phasesAgeOf: z
    .exactOptional(idSchema)
    .describe(
      'The person whose age the spending phases follow, even after that person has died. ' +
        'Required when a plan of two people has phases, ignored when there is one person.',
    ),
  oneTimeGoals: z.array(oneTimeGoalSchema),
  healthcare: healthcareConfigSchema,
  /** Absent: a fixed target. */
  spendingPolicy: z.exactOptional(spendingPolicySchema),
  /** The share of the couple's lifestyle spending that a survivor keeps. Absent: 100. */
  survivorSpendingPct: z.exactOptional(sharePct),
  /** What the estate should still hold after tax. Absent or 0: no target. */
  bequestTargetDollars: z.exactOptional(nonNegative),
});

export type ExpensePhase = z.output<typeof expensePhaseSchema>;
export type SpendingClassification = z.output<typeof spendingClassificationSchema>;
export type GoalFlexibility = z.output<typeof goalFlexibilitySchema>;
export type OneTimeGoal = z.output<typeof oneTimeGoalSchema>;
export type AbwPolicy = z.output<typeof abwPolicySchema>;
export type SpendingPolicy = z.output<typeof spendingPolicySchema>;
export type ExpensePlan = z.output<typeof expensePlanSchema>;
