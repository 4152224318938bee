import { screenPlanDocument } from '#engine/insights/screenPlan.ts';
import { answerQuestions, type Questions } from './answerQuestions.ts';

/** The question that each worker of a fleet scan answers, for one client's plan after another. */
export const fleetScanQuestions = {
  screenPlan: (planJson: string) => screenPlanDocument(planJson, new Date()),
} satisfies Questions;

answerQuestions(fleetScanQuestions);
