/*
 * Prepares what detector tests need: a context made from a household plan, and a detector's
 * proposal tried out on that plan. Sections of a plan become a plan, then a projection, then the
 * context that a detector reads. A preview runs the detector on such a context and passes its plan
 * patch to the evaluation of decision candidates.
 */
import {
  type CandidateEvaluation,
  createDecisionContext,
  evaluateCandidate,
} from '../../decisions/evaluateCandidate.ts';
import type { Plan } from '../../model/planSchema.ts';
import { projectPlan } from '../../projection/projectPlan.ts';
import { householdPlan } from '../../projection/simulate/testing/projected.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import type { DetectorContext, DetectorEvaluation } from '../card.ts';
import type { PreviewableDetector } from '../detector.ts';
import { detectorContextOf } from '../detectorContext.ts';

/** What a detector gets to see of `householdPlan(sections)`. */
export function screened(sections: Record<string, object> = {}): DetectorContext {
  return contextOf(householdPlan(sections));
}

export function contextOf(plan: Plan): DetectorContext {
  // The start year is fixed, so that expected figures do not change with the clock.
  return detectorContextOf(plan, projectPlan(plan, { startYear: 2026 }));
}

export interface Previewed extends DetectorEvaluation {
  /** The effects of the detector's change on the whole projection. */
  readonly evaluation: CandidateEvaluation;
}

/**
 * Throws if the detector's action is not a scenario to preview, since there would be no patch to
 * evaluate.
 */
export function previewed(detector: PreviewableDetector, ctx: DetectorContext): Previewed {
  const { action, impact } = detector.evaluate(ctx);
  if (action.kind !== 'preview-scenario') throw new Error(`${detector.id} previews nothing`);
  const { plan, projection } = ctx;
  // The context's own projection serves as the baseline, so the plan is not projected again here.
  const { startYear, result, summary } = projection;
  const { patch: planPatch, retirementActionReadiness, scenarioName: label } = action;
  const evaluation = evaluateCandidate(
    createDecisionContext(
      plan,
      { startYear, taxCalculator: taxCalculatorFor(plan) },
      { result, summary },
      taxCalculatorFor,
    ),
    {
      id: detector.id,
      source: 'detector',
      category: detector.category,
      label,
      explanation: '',
      planPatch,
      ...(retirementActionReadiness && { retirementActionReadiness }),
    },
    { nonActionableAca: 'disclose' },
  );
  return { action, impact, evaluation };
}
