/** How a year's income compares with the limits between which a premium tax credit is paid. */
export type AcaCliffState =
  'below-eligibility-floor' | 'unsupported' | 'above-cliff' | 'at-cliff' | 'below-cliff';
