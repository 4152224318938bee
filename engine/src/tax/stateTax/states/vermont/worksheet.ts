import type { PensionQuestion, WorksheetQuestion } from '../../worksheet/question.ts';
import { RECIPIENT_AMOUNTS, SECTION_63F_COUNT } from '../../worksheet/recurringQuestions.ts';

export const vermontWorksheet: readonly WorksheetQuestion[] = [
  SECTION_63F_COUNT,
  {
    kind: 'amount',
    fact: 'vermontUsObligationAdjustment',
    label: 'Vermont U.S. obligation adjustment',
    help: 'Interest on U.S. obligations subtracted on the Vermont return.',
  },
  {
    kind: 'choice',
    fact: 'vermontRetirementElection',
    label: 'Vermont retirement election',
    help: 'When both civil-service and Social Security exclusions could apply, which election you made.',
    unknownLabel: 'Unknown (not recorded)',
    options: [
      { value: 'civilService', label: 'Civil-service exclusion' },
      { value: 'socialSecurity', label: 'Social Security exclusion' },
    ],
  },
  RECIPIENT_AMOUNTS,
];

export const vermontPensionQuestions: readonly PensionQuestion[] = [
  {
    fact: 'earningsNotCoveredBySocialSecurity',
    label: 'Earnings not covered by Social Security',
    help: 'Vermont government retirement exclusion requires proof earnings were not covered by Social Security.',
  },
];
