/*
 * Starts a planner worker that answers the questions in `plannerQuestions`.
 */
import { answerQuestions } from './answerQuestions.ts';
import { plannerQuestions } from './planner/questions.ts';

answerQuestions(plannerQuestions);
