/** Where a year's income stands to the limits between which a premium credit is paid. */
export type AcaCliffState =
  'below-eligibility-floor' | 'unsupported' | 'above-cliff' | 'at-cliff' | 'below-cliff';
