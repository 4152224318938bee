/*
 * Runs the survivor transition analysis for a plan and passes its progress on to the asker. The
 * tax calculator is made here from the plan, since a request holds only data.
 */
import {
  type SurvivorTransition,
  survivorTransitionAnalysis,
} from '#engine/decisions/survivorTransition.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import type { Asker } from '../answerQuestions.ts';

export interface SurvivorTransitionRequest {
  readonly plan: Plan;
  readonly startYear: number;
}

export const runSurvivorTransitionRequest = (
  { plan, startYear }: SurvivorTransitionRequest,
  { onProgress }: Asker,
): SurvivorTransition =>
  survivorTransitionAnalysis(plan, {
    startYear,
    taxCalculator: taxCalculatorFor(plan),
    onProgress,
  });
