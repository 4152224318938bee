/** What articles rest on, in the publishers' own words. */
export const SOURCES = {
  incomeTax: 'https://www.irs.gov/pub/irs-drop/rp-25-32.pdf',
  retirementPlanLimits: 'https://www.irs.gov/pub/irs-drop/n-25-67.pdf',
  iraDistributions: 'https://www.irs.gov/publications/p590b',
  pensionsAndAnnuities: 'https://www.irs.gov/publications/p939',
  premiumCredit: 'https://www.irs.gov/pub/irs-drop/rp-25-25.pdf',
  povertyGuidelines: 'https://aspe.hhs.gov/topics/poverty-economic-mobility/poverty-guidelines',
  medicarePremiums:
    'https://www.cms.gov/newsroom/fact-sheets/2026-medicare-parts-b-premiums-deductibles',
  socialSecurityWageBase: 'https://www.ssa.gov/oact/cola/cbb.html',
  lifeExpectancy: 'https://www.ssa.gov/oact/STATS/table4c6.html',
} as const;
