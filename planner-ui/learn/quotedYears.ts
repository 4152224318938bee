/** The years of example plans whose figures articles can quote, by the example's id. */
export const QUOTED_YEARS: Readonly<Record<string, readonly number[]>> = {
  'aggressive-saver': [2041],
  'barista-fire': [2036],
  'bracket-fill-roth': [2028, 2029, 2030, 2031, 2032],
  'coast-fire': [2036, 2056],
  'early-career-match': [2061],
  'no-head-start-grad': [2064],
  'rmd-irmaa': [2026, 2032, 2034],
  'salary-growth-escalation': [2051],
  'survivor-years': [2038, 2039],
  'tamsel-account-head-start': [2064],
  'under-saved-single': [2029],
};
