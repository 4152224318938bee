import { withOptimizedConversions, type YearConversion } from '../decisions/candidate.ts';
import { executedConversions } from '../decisions/conversionExecution.ts';
import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import { maximizeAfterTaxEstate, type ObjectivePolicy } from '../decisions/objectivePolicies.ts';
import { type ProjectionResult, simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { requestsBehindConversions } from './convertibleRequests.ts';
import { calculatedBeneficial, evaluateExactLedgerSchedule } from './ledgerValidation.ts';
import { keepsLivingStandard, type LivingStandard } from './livingStandard.ts';
import { refineConversionSchedule } from './refineSchedule.ts';
import type { ExactLedgerValidation } from './types/schedule.ts';

/**
 * The conversions of a schedule, and what they bring. For the solver's own schedule, these are the
 * requested conversions. For all others, they are the conversions that a projection carried out.
 */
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
  /** Null if no better schedule was found. */
  readonly refined: Contender | null;
  readonly simulationCount: number;
}

export interface RefinementBounds {
  readonly maxSimulations: number;
  readonly standard: LivingStandard;
  /** The last year that may convert. Absent: the last year of the projection. */
  readonly lastYear?: number | undefined;
}

/** Tries to improve the conversions of a projection by changing the amounts of single years. */
export function refineContender(
  context: DecisionContext,
  result: ProjectionResult,
  { maxSimulations, standard, lastYear }: RefinementBounds,
): Refinement {
  const { plan, simulateOptions } = context;
  const { improved, bestConversions, simulationCount } = refineConversionSchedule(
    { ...context, simulateOptions: { ...simulateOptions, estimatesIraBasis: true } },
    requestsBehindConversions(plan, result),
    {
      policy: estateKeeping(standard),
      maxSimulations,
      evaluation: { isAggregateCalculation: true },
      ...(lastYear !== undefined && { lastYear }),
    },
  );
  if (!improved) return { refined: null, simulationCount };
  // The search used estimates, so its schedule still has to raise the estate with exact figures.
  const converting = withOptimizedConversions(plan, bestConversions);
  const refined = contenderOf(context, simulatePlan(converting, simulateOptions));
  const isSound =
    keepsLivingStandard(refined.result, standard) && calculatedBeneficial(refined.validation);
  return { refined: isSound ? refined : null, simulationCount };
}

const estateKeeping = (standard: LivingStandard): ObjectivePolicy => ({
  ...maximizeAfterTaxEstate,
  constraintViolations: (evaluation, context) => [
    ...maximizeAfterTaxEstate.constraintViolations(evaluation, context),
    ...(keepsLivingStandard(evaluation.candidateResult, standard)
      ? []
      : ['lowers what the household lives on or gives']),
  ],
});
