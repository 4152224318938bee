/** The filing statuses that a plan can have, as options of a select field. */
export const FILING_STATUSES = [
  { value: 'single', label: 'Single' },
  { value: 'marriedFilingJointly', label: 'Married filing jointly' },
] as const;

/** The label of a filing status. Returns `status` itself if it is unknown. */
export const filingStatusLabel = (status: string): string =>
  FILING_STATUSES.find(({ value }) => value === status)?.label ?? status;
