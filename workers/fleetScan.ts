import { screenPlanDocument } from '#engine/insights/screenPlan.ts';
import { answerQuestions, type Questions } from './answerQuestions.ts';

/** Asked for one client's plan after the other. */
export const fleetScanQuestions = {
  screenPlan: (planJson: string) => screenPlanDocument(planJson, new Date()),
} satisfies Questions;

answerQuestions(fleetScanQuestions);
