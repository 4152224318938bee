/*
 * Turns the generated Roth schedules into priced candidates for a tournament. Each is evaluated
 * against the baseline and yields a short row for reports, a full evaluation for ranking, the
 * conversions carried out and the projection. A candidate with incomplete years keeps its figures
 * but is marked in both the row and the evaluation.
 */
import type { DecisionCandidate } from '../decisions/candidate.ts';
import { executedConversions } from '../decisions/conversionExecution.ts';
import {
  type CandidateEvaluation,
  createDecisionContext,
  type DecisionContext,
  evaluateCandidate,
} from '../decisions/evaluateCandidate.ts';
import type { Plan } from '../model/planSchema.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { dedupeCandidates } from './candidateEquivalence.ts';
import { incompleteComputationYears } from './incompleteComputationYears.ts';
import { simpleRothConversionGenerator } from './rothCandidates.ts';
import type { RichCandidate } from './types/tournament.ts';

/**
 * Projects the plan with each of the simple schedules that a household could think of itself, such
 * as filling a tax bracket every year.
 */
export function buildRichCandidates(
  plan: Plan,
  baselineResult: ProjectionResult,
  simulateOptions: SimulateOptions,
): RichCandidate[] {
  const context = createDecisionContext(plan, simulateOptions, { result: baselineResult });
  // Duplicates are removed before pricing, so that equal schedules are not projected twice.
  return dedupeCandidates(simpleRothConversionGenerator.generate(context)).map((candidate) =>
    richCandidate(context, candidate),
  );
}

export function richCandidate(
  context: DecisionContext,
  candidate: DecisionCandidate,
): RichCandidate {
  const priced = evaluateCandidate(context, candidate, { isAggregateCalculation: true });
  const { candidateResult: result, deltas } = priced;
  // The baseline counts too, because a delta is only as good as both of its sides. One incomplete
  // year in the baseline therefore marks every candidate.
  const incompleteYears = incompleteComputationYears(context.baselineResult, result);
  const isIncomplete = incompleteYears.length > 0;
  // For a complete candidate `incompleteComputationYears` is absent and not an empty list, and the
  // policy tournament filters on `undefined`.
  return {
    evaluation: {
      id: candidate.id,
      label: candidate.label,
      ...(isIncomplete && { incompleteComputationYears: incompleteYears }),
      executedConversionTotal: result.years.reduce((sum, year) => sum + year.rothConversion, 0),
      afterTaxEstateDelta: deltas.endingAfterTaxEstate,
      lifetimeTaxDelta: deltas.lifetimeTax,
      moneyLastsYearsDelta: deltas.moneyLastsYears,
    },
    fullEvaluation: isIncomplete ? informationalOnly(priced, incompleteYears) : priced,
    conversions: executedConversions(result),
    result,
  };
}

/**
 * The deltas stay readable, but `diagnostic` replaces whatever state the evaluation had, so it can
 * no longer count as beneficial.
 */
const informationalOnly = (
  evaluation: CandidateEvaluation,
  years: readonly number[],
): CandidateEvaluation => ({
  ...evaluation,
  recommendationState: 'diagnostic',
  diagnostics: [
    ...evaluation.diagnostics,
    `Incomplete tax or HECM computation in years ${years.join(', ')}; numeric deltas are informational.`,
  ],
});
