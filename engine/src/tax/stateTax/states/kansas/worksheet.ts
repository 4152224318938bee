/*
 * Asks for the workplace plan type, which can settle a Kansas exemption.
 */
import type { StandingQuestion } from '../../worksheet/question.ts';

export const kansasStandingQuestions: readonly StandingQuestion[] = [
  {
    kind: 'employerPlanType',
    settles: 'qualifiedPlanType',
    label: 'Kind of workplace plan',
  },
];
