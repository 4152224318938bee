import type { WorksheetQuestion } from '../../worksheet/question.ts';

export const westVirginiaWorksheet: readonly WorksheetQuestion[] = [
  {
    kind: 'federalExemptions',
    label: 'Federal personal exemption count',
    help: 'West Virginia uses this count for its personal exemptions. Choose unknown, explicitly zero, or enter the count. A known zero also needs the reason below.',
  },
];
