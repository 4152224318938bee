/** For every choice between them. */
export const FILING_STATUSES = [
  { value: 'single', label: 'Single' },
  { value: 'marriedFilingJointly', label: 'Married filing jointly' },
] as const;

/** The value itself where it is none of them. */
export const filingStatusLabel = (status: string): string =>
  FILING_STATUSES.find(({ value }) => value === status)?.label ?? status;
