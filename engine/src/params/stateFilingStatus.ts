/**
 * The filing statuses of state returns. A household's status there may differ from its federal one.
 */
export const STATE_FILING_STATUSES = [
  'single',
  'marriedFilingJointly',
  'marriedFilingSeparately',
  'headOfHousehold',
  'qualifyingSurvivingSpouse',
] as const;

export type StateFilingStatus = (typeof STATE_FILING_STATUSES)[number];
