import type { StandingQuestion, WorksheetQuestion } from '../../worksheet/question.ts';
import { NO_DEPENDENTS } from '../../worksheet/recurringQuestions.ts';

export const westVirginiaWorksheet: readonly WorksheetQuestion[] = [
  {
    kind: 'federalExemptions',
    label: 'Federal personal exemption count',
    help: 'West Virginia uses this count for its personal exemptions. Choose unknown, explicitly zero, or enter the count. A known zero also needs the reason below.',
  },
];

export const westVirginiaStandingQuestions: readonly StandingQuestion[] = [
  // The federal exemptions are for the people who file and their dependents, so this answer settles
  // their number.
  { ...NO_DEPENDENTS, settles: 'federalExemptionCount' },
  {
    kind: 'disabledPeople',
    settles: 'ownerStateTaxFacts.westVirginiaEligibleAge65OrDisabled',
    label: 'Permanently and totally disabled',
  },
];
