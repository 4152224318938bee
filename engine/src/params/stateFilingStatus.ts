/** As whom a state taxes a household: a choice of its own, which may differ from the federal one. */
export const STATE_FILING_STATUSES = [
  'single',
  'marriedFilingJointly',
  'marriedFilingSeparately',
  'headOfHousehold',
  'qualifyingSurvivingSpouse',
] as const;

export type StateFilingStatus = (typeof STATE_FILING_STATUSES)[number];
