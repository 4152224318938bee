/*
 * Starts a worker that evaluates one work item per question, as of the worker's clock at that
 * moment.
 */
import { evaluateWorkItem } from '#engine/insights/evaluateWorkItem.ts';
import type { ReviewEvaluationWorkItem } from '#engine/insights/reviewResult.ts';
import { answerQuestions, type Questions } from './answerQuestions.ts';

export const reviewQuestions = {
  evaluateFinding: (work: ReviewEvaluationWorkItem) => evaluateWorkItem(work, new Date()),
} satisfies Questions;

answerQuestions(reviewQuestions);
