/*
 * Asks for the one amount, `connecticutAgi`, that the exemption step prefers to computed state
 * income.
 */
import type { WorksheetQuestion } from '../../worksheet/question.ts';

export const connecticutWorksheet: readonly WorksheetQuestion[] = [
  {
    kind: 'amount',
    fact: 'connecticutAgi',
    label: 'Connecticut AGI',
    help: 'Connecticut adjusted gross income from your CT return, not copied from federal AGI.',
  },
];
