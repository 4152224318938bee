import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { answerQuestions, type Questions } from './answerQuestions.ts';

/**
 * The tax cockpit starts a new worker for each question, and terminates it after the answer or to
 * abort the question.
 */
export const cockpitQuestions = { taxCockpit: computeTaxCockpit } satisfies Questions;

answerQuestions(cockpitQuestions);
