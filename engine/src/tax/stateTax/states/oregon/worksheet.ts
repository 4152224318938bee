import type { WorksheetQuestion } from '../../worksheet/question.ts';
import { RECIPIENT_AMOUNTS } from '../../worksheet/recurringQuestions.ts';

export const oregonWorksheet: readonly WorksheetQuestion[] = [
  {
    kind: 'amount',
    fact: 'oregonHouseholdIncome',
    label: 'Oregon household income',
    help: 'Oregon household income for the retirement income credit worksheet.',
  },
  RECIPIENT_AMOUNTS,
];
