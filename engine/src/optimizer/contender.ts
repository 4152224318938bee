import { withOptimizedConversions, type YearConversion } from '../decisions/candidate.ts';
import { executedConversions } from '../decisions/conversionExecution.ts';
import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import { lastFundedYear } from '../projection/moneyLasts.ts';
import { type ProjectionResult, simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { requestsBehindConversions } from './convertibleRequests.ts';
import { calculatedBeneficial, evaluateExactLedgerSchedule } from './ledgerValidation.ts';
import { refineConversionSchedule } from './refineSchedule.ts';
import type { ExactLedgerValidation } from './types/schedule.ts';

/** What a projection converts, with its price. */
export interface Contender {
  readonly conversions: readonly YearConversion[];
  readonly validation: ExactLedgerValidation;
  readonly result: ProjectionResult;
}

export function contenderOf(
  { plan, baselineResult }: DecisionContext,
  result: ProjectionResult,
): Contender {
  const conversions = executedConversions(result);
  const validation = evaluateExactLedgerSchedule(plan, conversions, baselineResult, result);
  return { conversions, validation, result };
}

export const estateDeltaOf = ({ validation }: Contender): number => validation.afterTaxEstateDelta;

export interface Refinement {
  /** Null where no better one was found. */
  readonly refined: Contender | null;
  readonly simulationCount: number;
}

export interface RefinementBounds {
  readonly maxSimulations: number;
  /** Up to when the money has to last. */
  readonly guardrailYear: number;
  /** Absent: any year may convert. */
  readonly lastYear?: number | undefined;
}

/** Moves single years of what a projection converts. */
export function refineContender(
  context: DecisionContext,
  result: ProjectionResult,
  { maxSimulations, guardrailYear, lastYear }: RefinementBounds,
): Refinement {
  const { plan, simulateOptions } = context;
  const { improved, bestConversions, simulationCount } = refineConversionSchedule(
    { ...context, simulateOptions: { ...simulateOptions, estimatesIraBasis: true } },
    requestsBehindConversions(plan, result),
    {
      maxSimulations,
      evaluation: { isAggregateCalculation: true },
      ...(lastYear !== undefined && { lastYear }),
    },
  );
  if (!improved) return { refined: null, simulationCount };
  // It was found with estimates, and has to win with its exact price.
  const converting = withOptimizedConversions(plan, bestConversions);
  const refined = contenderOf(context, simulatePlan(converting, simulateOptions));
  const isSound =
    lastFundedYear(refined.result) >= guardrailYear && calculatedBeneficial(refined.validation);
  return { refined: isSound ? refined : null, simulationCount };
}
