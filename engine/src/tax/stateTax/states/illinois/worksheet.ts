import type { StandingQuestion } from '../../worksheet/question.ts';
import { NO_DEPENDENTS } from '../../worksheet/recurringQuestions.ts';

export const illinoisStandingQuestions: readonly StandingQuestion[] = [NO_DEPENDENTS];
