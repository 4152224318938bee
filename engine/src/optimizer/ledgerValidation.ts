import type { YearConversion } from '../decisions/candidate.ts';
import {
  type CandidateEvaluationOptions,
  createDecisionContext,
  evaluateCandidate,
} from '../decisions/evaluateCandidate.ts';
import type { Plan } from '../model/planSchema.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { incompleteComputationYears } from './incompleteComputationYears.ts';
import type { ExactLedgerValidation } from './types/schedule.ts';

/**
 * Compares a schedule for the whole household, as it was projected, with the baseline. If it
 * converts anything, it is not `beneficial` as it stands, because it does not say whose money it
 * converts.
 */
export function evaluateExactLedgerSchedule(
  plan: Plan,
  conversions: readonly YearConversion[],
  baselineResult: ProjectionResult,
  candidateResult: ProjectionResult,
  options: CandidateEvaluationOptions = {},
): ExactLedgerValidation {
  const validation = evaluateIdentityCompleteLedgerSchedule(
    plan,
    conversions,
    baselineResult,
    candidateResult,
    options,
  );
  const isAggregate = conversions.some(({ amount }) => amount > 0);
  return isAggregate && validation.recommendationState === 'beneficial'
    ? { ...validation, recommendationState: 'identityIncomplete' }
    : validation;
}

/**
 * Like `evaluateExactLedgerSchedule`, but for conversions that name their accounts. Only these can
 * be recommended.
 */
export function evaluateIdentityCompleteLedgerSchedule(
  plan: Plan,
  conversions: readonly YearConversion[],
  baselineResult: ProjectionResult,
  candidateResult: ProjectionResult,
  options: CandidateEvaluationOptions = {},
): ExactLedgerValidation {
  const context = createDecisionContext(
    plan,
    { startYear: baselineResult.startYear, taxCalculator: UNASKED },
    { result: baselineResult },
  );
  const candidate = {
    id: 'exact-ledger-schedule',
    source: 'milp',
    category: 'roth',
    label: 'Conversion schedule validation',
    explanation: 'Requested conversion schedule compared with the exact ledger.',
    conversions,
  };
  const evaluation = evaluateCandidate(context, candidate, {
    ...options,
    candidateResult,
    isAggregateCalculation: true,
  });
  const incompleteYears = incompleteComputationYears(baselineResult, candidateResult);
  const { deltas, conversionExecution: execution, recommendationState } = evaluation;
  const firstMateriallyUnexecutedYear = execution?.firstMateriallyUnexecutedYear ?? null;
  return {
    ...(incompleteYears.length > 0 && { incompleteComputationYears: incompleteYears }),
    baseline: evaluation.baselineSummary,
    candidate: evaluation.candidateSummary,
    afterTaxEstateDelta: deltas.endingAfterTaxEstate,
    endingNetWorthDelta: deltas.endingNetWorth,
    lifetimeTaxDelta: deltas.lifetimeTax,
    moneyLastsYearsDelta: deltas.moneyLastsYears,
    requestedConversionTotal: execution?.requestedTotal ?? 0,
    executedConversionTotal: execution?.executedTotal ?? 0,
    executedConversionRatio: execution?.executedRatio ?? 1,
    firstMateriallyUnexecutedYear,
    executedWithoutMaterialShortfall:
      firstMateriallyUnexecutedYear === null && !execution?.materialTotalShortfall,
    traditionalDepletionYear: evaluation.traditionalDepletionYear,
    recommendationState:
      incompleteYears.length > 0 || recommendationState === 'diagnostic'
        ? 'unexecutable'
        : recommendationState,
  };
}

/**
 * Takes the place of a tax calculator, but is never called, because both projections are there
 * already.
 */
const UNASKED = {
  compute(): number {
    throw new Error(
      'evaluateExactLedgerSchedule reuses precomputed projections and never simulates',
    );
  },
};

/**
 * Whether a schedule is fully calculated and raises the estate, even if it does not name its
 * accounts yet.
 */
export function calculatedBeneficial({ recommendationState }: ExactLedgerValidation): boolean {
  return recommendationState === 'beneficial' || recommendationState === 'identityIncomplete';
}
