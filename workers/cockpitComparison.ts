import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { answerQuestions, type Questions } from './answerQuestions.ts';

/** Asked by the tax cockpit alone, whose question ends with its worker when it is withdrawn. */
export const cockpitQuestions = { taxCockpit: computeTaxCockpit } satisfies Questions;

answerQuestions(cockpitQuestions);
