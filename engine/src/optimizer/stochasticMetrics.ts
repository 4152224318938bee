/*
 * Runs the plan and its candidates through the same random markets and writes the outcome into the
 * candidates' evaluations. Each candidate is first turned into a changed plan, then all plans are
 * simulated in one call, and the summaries are reduced to metrics and matched to their evaluations
 * by id. The evaluations are changed in place. Where a comparison meets a figure that is not
 * finite, a diagnostic is added instead of the metrics.
 */
import { compareScalars, NonFiniteComparisonError } from '../compare/figures.ts';
import { planForCandidate } from '../decisions/candidate.ts';
import type {
  CandidateEvaluation,
  DecisionContext,
  StochasticAttachment,
  StochasticMetrics,
} from '../decisions/evaluateCandidate.ts';
import type { Plan } from '../model/planSchema.ts';
import type { MonteCarloSummary } from '../montecarlo/monteCarloSummary.ts';
import {
  type ComparedPlan,
  comparePlansOnSharedMarketPaths,
  type SharedPathOptions,
} from '../montecarlo/sharedMarketPaths.ts';

export const STOCHASTIC_METRICS_NOT_FINITE_DIAGNOSTIC =
  'The random markets of this candidate were not compared with those of the plan, because one of their figures was not finite.';

/**
 * The plan's own row is looked up by this id, so no candidate may bear it.
 */
const BASELINE = { id: 'baseline', label: 'Current plan' };

/**
 * Adds Monte Carlo results to the given evaluations: those of the candidate, and those of the plan
 * as it is on the same markets.
 */
export function attachStochasticMetrics(
  { plan, taxCalculatorForPlan }: DecisionContext,
  evaluations: readonly CandidateEvaluation[],
  options: SharedPathOptions,
): readonly CandidateEvaluation[] {
  // The tax calculator is made for the changed plan, not for the original one. Without a factory
  // the key is left out altogether.
  const compared = (id: string, label: string, changed: Plan): ComparedPlan => ({
    id,
    label,
    plan: changed,
    ...(taxCalculatorForPlan && { taxCalculator: taxCalculatorForPlan(changed) }),
  });
  // A candidate that cannot be applied to the plan is not simulated, and its evaluation stays as
  // it was.
  const plans = evaluations.flatMap(({ candidate }) => {
    const changed = planForCandidate(plan, candidate);
    return changed.ok ? [compared(candidate.id, candidate.label, changed.plan)] : [];
  });
  const { rows, seed } = comparePlansOnSharedMarketPaths(
    [compared(BASELINE.id, BASELINE.label, plan), ...plans],
    options,
  );
  // The seed comes from the finished run, not from the options. A repeated id would keep only its
  // last row.
  const metrics = new Map(rows.map(({ id, summary }) => [id, metricsFromSummary(summary, seed)]));
  const baseline = metrics.get(BASELINE.id);
  for (const evaluation of baseline ? evaluations : []) {
    const candidate = metrics.get(evaluation.candidate.id);
    if (baseline && candidate)
      Object.assign(evaluation, attachment(evaluation, baseline, candidate));
  }
  return evaluations;
}

function attachment(
  { diagnostics }: CandidateEvaluation,
  baseline: StochasticMetrics,
  candidate: StochasticMetrics,
): Partial<CandidateEvaluation> {
  try {
    const deltas = stochasticDeltas(baseline, candidate);
    return { stochastic: { candidate, baseline, deltas } };
  } catch (error) {
    // Only a figure that is not finite is turned into a diagnostic. Any other error is passed on
    // and ends the loop, with earlier evaluations already changed.
    if (!(error instanceof NonFiniteComparisonError)) throw error;
    return { diagnostics: [...diagnostics, STOCHASTIC_METRICS_NOT_FINITE_DIAGNOSTIC] };
  }
}

export function metricsFromSummary(summary: MonteCarloSummary, seed: number): StochasticMetrics {
  const { p10, p50 } = summary.endingAfterTaxEstate.percentiles;
  return {
    pathCount: summary.pathCount,
    seed,
    successRate: summary.successRate,
    requiredFloorSuccessRate: summary.requiredFloorSuccessRate,
    targetLifestyleSuccessRate: summary.targetLifestyleSuccessRate,
    p10EndingAfterTaxEstate: p10,
    medianEndingAfterTaxEstate: p50,
    expectedShortfallDollars: summary.downsideRisk.expectedShortfallDollars,
    averageTargetShortfallDollars: summary.spendingShortfall.averageTargetShortfallDollars,
  };
}

/** The candidate's figures less the plan's. Throws if a figure is not finite. */
export function stochasticDeltas(
  baseline: StochasticMetrics,
  candidate: StochasticMetrics,
): StochasticAttachment['deltas'] {
  // The path count and the seed describe the run and have no delta. Every other field is compared,
  // so a field added to the metrics must be a number.
  const { pathCount: _, seed: __, ...figures } = baseline;
  const deltas = Object.entries(figures).map(([name, figure]) => [
    name,
    compareScalars(figure, candidate[name as keyof typeof figures]).delta,
  ]);
  return Object.fromEntries(deltas);
}
