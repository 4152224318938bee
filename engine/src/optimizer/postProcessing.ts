import { withOptimizedConversions, type YearConversion } from '../decisions/candidate.ts';
import type { CandidateEvaluationOptions } from '../decisions/evaluateCandidate.ts';
import type { Plan } from '../model/planSchema.ts';
import {
  DECISION_MINIMUM_REQUESTED_CONVERSION_DOLLARS,
  DECISION_NEUTRAL_TOLERANCE_DOLLARS,
} from '../projection/constants.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import { type ProjectionResult, simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { summarizeProjection } from '../projection/summary.ts';
import {
  DEFAULT_MAX_POST_PROCESSING_ITERATIONS,
  DEFAULT_MAX_PRUNE_ITERATIONS,
} from './constants.ts';
import { aggregateConversions, roundDollars, scheduleWithConversions } from './conversions.ts';
import { convertibleRequests, requestsBehindConversions } from './convertibleRequests.ts';
import { incompleteComputationYears } from './incompleteComputationYears.ts';
import { calculatedBeneficial, evaluateExactLedgerSchedule } from './ledgerValidation.ts';
import type {
  ConversionAdjustment,
  ExactLedgerValidation,
  ExecutedSchedulePrice,
  OptimizerSchedule,
  PostProcessedSchedule,
} from './types/schedule.ts';

export interface PostProcessingOptions
  extends Pick<
    CandidateEvaluationOptions,
    'neutralToleranceDollars' | 'minimumRequestedConversionDollars'
  > {
  readonly maxIterations?: number;
  readonly maxPruneIterations?: number;
}

interface PricedSchedule {
  readonly conversions: readonly YearConversion[];
  readonly result: ProjectionResult;
  readonly validation: ExactLedgerValidation;
}

/**
 * Adapts the solver's schedule to what the projection carries out, until the two agree or
 * `maxIterations` is reached. If the schedule then does not raise the estate, leaves out its last
 * years where that helps.
 */
export function postProcessExactLedgerSchedule(
  plan: Plan,
  rawSchedule: OptimizerSchedule,
  baselineResult: ProjectionResult,
  simulateOptions: SimulateOptions,
  options: PostProcessingOptions = {},
): PostProcessedSchedule {
  const {
    neutralToleranceDollars: tolerance = DECISION_NEUTRAL_TOLERANCE_DOLLARS,
    minimumRequestedConversionDollars = DECISION_MINIMUM_REQUESTED_CONVERSION_DOLLARS,
    maxIterations = DEFAULT_MAX_POST_PROCESSING_ITERATIONS,
    maxPruneIterations = DEFAULT_MAX_PRUNE_ITERATIONS,
  } = options;
  const price = (conversions: readonly YearConversion[]): PricedSchedule => {
    const result = simulatePlan(withOptimizedConversions(plan, conversions), simulateOptions);
    const validation = evaluateExactLedgerSchedule(
      plan,
      convertibleRequests(plan, conversions, result),
      baselineResult,
      result,
      options,
    );
    return { conversions, result, validation };
  };
  const raw = price(rawSchedule.conversions);
  const adjustments = new Map<number, ConversionAdjustment>();
  let cleaned = raw;
  let stabilized = false;
  let iterationCount = 0;
  while (!stabilized && iterationCount < maxIterations) {
    iterationCount += 1;
    const executed = executionOf(plan, cleaned);
    const next = buildCleanedConversionsFromExecution(executed, tolerance);
    for (const adjustment of next.adjustments) adjustments.set(adjustment.year, adjustment);
    stabilized = conversionsMatch(executed, tolerance);
    cleaned = price(next.conversions);
  }

  let pruneIterationCount = 0;
  const { recommendationState } = cleaned.validation;
  if (stabilized && (recommendationState === 'rejected' || recommendationState === 'neutral')) {
    const requested = aggregateConversions(rawSchedule.conversions);
    const shorter = bestShorterSchedule(cleaned, price, maxPruneIterations);
    pruneIterationCount = shorter.count;
    if (calculatedBeneficial(shorter.best.validation)) {
      for (const { year, amount } of cleaned.conversions.slice(shorter.best.conversions.length)) {
        adjustments.set(year, {
          year,
          requested: roundDollars(requested.get(year) ?? amount),
          executed: roundDollars(amount),
          cleaned: 0,
          reason: 'estate-pruned',
        });
      }
      cleaned = shorter.best;
    }
  }

  const cleanedSchedule = scheduleWithConversions(rawSchedule, cleaned.conversions);
  const isRecommended =
    stabilized &&
    cleanedSchedule.conversionTotal >= minimumRequestedConversionDollars &&
    cleaned.validation.recommendationState === 'beneficial';
  return {
    rawSchedule,
    cleanedSchedule,
    rawValidation: raw.validation,
    cleanedValidation: cleaned.validation,
    rawResult: raw.result,
    cleanedResult: cleaned.result,
    adjustments: [...adjustments.values()].sort((a, b) => a.year - b.year),
    stabilized,
    iterationCount,
    pruneIterationCount,
    minimumRequestedConversionDollars,
    recommendationSchedule: isRecommended ? 'cleaned' : 'none',
  };
}

/** The outcome of a year's request. */
interface YearExecution {
  readonly year: number;
  readonly requested: number;
  /** The part of the request that its owners can convert, or all of it if none of them can. */
  readonly convertible: number;
  readonly executed: number;
}

/** Returns every year that is projected or requested, in ascending order. */
function executionOf(
  plan: Plan,
  { conversions, result }: Pick<PricedSchedule, 'conversions' | 'result'>,
): YearExecution[] {
  const requested = aggregateConversions(conversions);
  const convertible = aggregateConversions(convertibleRequests(plan, conversions, result));
  const executed = new Map(result.years.map((year) => [year.year, year.rothConversion]));
  return [...new Set([...requested.keys(), ...executed.keys()])]
    .sort((a, b) => a - b)
    .map((year) => ({
      year,
      requested: requested.get(year) ?? 0,
      convertible: convertible.get(year) ?? 0,
      executed: executed.get(year) ?? 0,
    }));
}

/**
 * Lowers each request to what is needed to convert the same again. Conversions without a request
 * are left out.
 */
function buildCleanedConversionsFromExecution(
  years: readonly YearExecution[],
  tolerance: number,
): {
  readonly conversions: readonly YearConversion[];
  readonly adjustments: readonly ConversionAdjustment[];
} {
  const conversions: YearConversion[] = [];
  const adjustments: ConversionAdjustment[] = [];
  for (const { year, requested, convertible, executed } of years) {
    const part = executed > tolerance ? Math.min(1, executed / convertible) : 0;
    const cleaned = roundDollars(requested * part);
    if (cleaned > tolerance) conversions.push({ year, amount: cleaned });
    if (roundDollars(requested) - cleaned <= tolerance) continue;
    adjustments.push({
      year,
      requested: roundDollars(requested),
      executed: roundDollars(executed),
      cleaned,
      reason: cleaned > tolerance ? 'ledger-capped' : 'dropped-zero',
    });
  }
  return { conversions, adjustments };
}

const conversionsMatch = (years: readonly YearExecution[], tolerance: number): boolean =>
  years.every(({ convertible, executed }) => Math.abs(convertible - executed) <= tolerance);

/** The best schedule after dropping years one by one from the end. Of equal ones, the longest. */
function bestShorterSchedule(
  cleaned: PricedSchedule,
  price: (conversions: readonly YearConversion[]) => PricedSchedule,
  maxCount: number,
): { readonly best: PricedSchedule; readonly count: number } {
  let best = cleaned;
  let count = 0;
  for (let length = cleaned.conversions.length - 1; length > 0 && count < maxCount; length -= 1) {
    count += 1;
    const shorter = price(cleaned.conversions.slice(0, length));
    const gain = shorter.validation.afterTaxEstateDelta - best.validation.afterTaxEstateDelta;
    if (gain > 0) best = shorter;
  }
  return { best, count };
}

/**
 * Projects a schedule. Returns the estate that it leaves, and the amounts to request so that the
 * same conversions are carried out again.
 */
export function priceExecutedSchedule(
  plan: Plan,
  requestedConversions: readonly YearConversion[],
  simulateOptions: SimulateOptions,
): ExecutedSchedulePrice {
  const converting = withOptimizedConversions(plan, requestedConversions);
  const result = simulatePlan(converting, simulateOptions);
  return {
    estate: summarizeProjection(converting, result, { conversionFreeRun: null })
      .endingAfterTaxEstate,
    incompleteComputationYears: incompleteComputationYears(result),
    executed: requestsBehindConversions(plan, result),
  };
}

/**
 * The solver's schedule for a tournament that the estate decides. Null if the schedule is not
 * `stabilized`, converts too little to matter or is not `calculatedBeneficial`.
 */
export function calculatedPostProcessedSchedule(
  postProcessed: PostProcessedSchedule | null,
): PostProcessedSchedule | null {
  const isEntered =
    isSettled(postProcessed) && calculatedBeneficial(postProcessed.cleanedValidation);
  return isEntered ? postProcessed : null;
}

/**
 * The solver's schedule for a tournament with another objective. Null if the schedule is not
 * `stabilized`, converts too little to matter or counts as `unexecutable`.
 */
export function policyRankablePostProcessedSchedule(
  postProcessed: PostProcessedSchedule | null,
): PostProcessedSchedule | null {
  const isEntered =
    isSettled(postProcessed) &&
    postProcessed.cleanedValidation.recommendationState !== 'unexecutable';
  return isEntered ? postProcessed : null;
}

function isSettled(
  postProcessed: PostProcessedSchedule | null,
): postProcessed is PostProcessedSchedule {
  return (
    postProcessed?.stabilized === true &&
    postProcessed.cleanedSchedule.conversionTotal >= postProcessed.minimumRequestedConversionDollars
  );
}
