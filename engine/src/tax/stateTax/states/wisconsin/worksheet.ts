/*
 * Supplies Wisconsin's entries for the two question registries: worksheet questions about one tax
 * year, and a standing question whose single answer serves for all years. Both are plain data,
 * which the registries file under the code WI.
 */
import type { StandingQuestion, WorksheetQuestion } from '../../worksheet/question.ts';
import { NO_DEPENDENTS } from '../../worksheet/recurringQuestions.ts';

export const wisconsinWorksheet: readonly WorksheetQuestion[] = [
  {
    kind: 'yesNo',
    fact: 'claimedAsDependent',
    label: 'Claimed as dependent (Wisconsin)',
    help: 'Whether anyone could claim you as a dependent on a federal return.',
  },
  {
    kind: 'amount',
    fact: 'wisconsinIncomeForStandardDeduction',
    label: 'Wisconsin worksheet income (standard deduction)',
    help: 'The Wisconsin Form 1 income line used for the standard deduction worksheet, not federal AGI.',
  },
];

export const wisconsinStandingQuestions: readonly StandingQuestion[] = [NO_DEPENDENTS];
