import type { YearConversion } from '../../decisions/candidate.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';
import type { ProjectionSummary } from '../../projection/summary.ts';

/**
 * The solver's schedule, with the figures of its own simplified model. Later steps may have changed
 * the conversions.
 */
export interface OptimizerSchedule {
  /** With `node-limit` and `timeout`, the solver may have found a schedule or none. */
  readonly status: 'optimal' | 'feasible' | 'node-limit' | 'timeout' | 'infeasible';
  /** In the first year's dollars. Null: there is no schedule. */
  readonly endingAfterTax: number | null;
  readonly lifetimeTax: number | null;
  readonly schedule: readonly ScheduleYear[];
  readonly conversions: readonly YearConversion[];
  readonly conversionTotal: number;
  readonly solveMs: number;
  /**
   * The year in which the plan runs out of money, or null if it does not. Given only if there is no
   * schedule.
   */
  readonly projectionDepletionYear?: number | null;
}

export interface ScheduleYear {
  readonly year: number;
  readonly conversion: number;
  readonly withdrawTraditional: number;
  readonly withdrawInheritedTraditional: number;
  readonly withdrawOther: number;
  readonly withdrawTaxable: number;
  readonly taxableGainRealized: number;
  readonly taxableOrdinary: number;
  /** 0 for none. */
  readonly irmaaTier: number;
  readonly endTrad: number;
  readonly endInheritedTrad: number;
  readonly endOther: number;
  readonly endTaxable: number;
}

/** What a schedule changes in the whole projection. Positive deltas are increases. */
export interface ExactLedgerValidation {
  /** Absent where there are none. */
  readonly incompleteComputationYears?: readonly number[];
  readonly baseline: ProjectionSummary;
  readonly candidate: ProjectionSummary;
  readonly afterTaxEstateDelta: number;
  readonly endingNetWorthDelta: number;
  readonly lifetimeTaxDelta: number;
  readonly moneyLastsYearsDelta: number;
  readonly requestedConversionTotal: number;
  readonly executedConversionTotal: number;
  readonly executedConversionRatio: number;
  readonly firstMateriallyUnexecutedYear: number | null;
  readonly executedWithoutMaterialShortfall: boolean;
  readonly traditionalDepletionYear: number | null;
  readonly recommendationState: LedgerRecommendationState;
}

export type LedgerRecommendationState =
  | 'beneficial'
  | 'neutral'
  | 'rejected'
  | 'unexecutable'
  /** Beneficial, but nobody has said yet whose money it converts. */
  | 'identityIncomplete';

/** A year whose requested conversion was lowered or left out. */
export interface ConversionAdjustment {
  readonly year: number;
  readonly requested: number;
  readonly executed: number;
  readonly cleaned: number;
  readonly reason: 'ledger-capped' | 'dropped-zero' | 'estate-pruned';
}

/** The solver's schedule before and after it was cut down to what the projection carries out. */
export interface PostProcessedSchedule {
  readonly rawSchedule: OptimizerSchedule;
  readonly cleanedSchedule: OptimizerSchedule;
  readonly rawValidation: ExactLedgerValidation;
  readonly cleanedValidation: ExactLedgerValidation;
  readonly rawResult: ProjectionResult;
  readonly cleanedResult: ProjectionResult;
  readonly adjustments: readonly ConversionAdjustment[];
  /**
   * Whether the projection converts what the cleaned schedule asks of owners who have a Roth IRA,
   * and nothing else. Conversions that the plan itself names can make this false.
   */
  readonly stabilized: boolean;
  readonly iterationCount: number;
  readonly pruneIterationCount: number;
  readonly minimumRequestedConversionDollars: number;
  readonly recommendationSchedule: 'cleaned' | 'none';
}

export interface ExecutedSchedulePrice {
  readonly estate: number;
  readonly incompleteComputationYears: readonly number[];
  readonly executed: readonly YearConversion[];
}
