/** The publications that articles are based on. */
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
  socialSecurityTaxRates: 'https://www.ssa.gov/oact/ProgData/taxRates.html',
  socialSecurityBendPoints: 'https://www.ssa.gov/oact/cola/bendpoints.html',
  socialSecurityEarningsTest: 'https://www.ssa.gov/oact/cola/rtea.html',
  socialSecurityIncreases: 'https://www.ssa.gov/oact/cola/colaseries.html',
  lifeExpectancy: 'https://www.ssa.gov/oact/STATS/table4c6.html',
  realYields:
    'https://home.treasury.gov/resource-center/data-chart-center/interest-rates/TextView?type=daily_treasury_real_yield_curve',
  taxedBenefits: 'https://www.law.cornell.edu/uscode/text/26/86',
  homeSales: 'https://www.law.cornell.edu/uscode/text/26/121',
  healthSavingsAccounts: 'https://www.law.cornell.edu/uscode/text/26/223',
  netInvestmentIncomeTax: 'https://www.law.cornell.edu/uscode/text/26/1411',
} as const;

/** Publications of the states that articles mention: of their tax offices, or the law itself. */
export const STATE_SOURCES = {
  california: 'https://www.ftb.ca.gov/forms/2025/2025-540.pdf',
  georgia:
    'https://dor.georgia.gov/document/document/2025-it-511-individual-income-tax-booklet/download',
  illinois:
    'https://tax.illinois.gov/content/dam/soi/en/web/tax/forms/incometax/documents/currentyear/individual/il-1040-instr.pdf',
  iowa: 'https://revenue.iowa.gov/taxes/tax-guidance/individual-income-tax/1040-expanded-instructions/iowa-tax',
  kentucky: 'https://revenue.ky.gov/Forms/740%20instructions%20packet%20(2025).pdf',
  michigan: 'http://legislature.mi.gov/doc.aspx?mcl-206-30',
  mississippi: 'https://www.dor.ms.gov/sites/default/files/tax-forms/individual/80100251%202.pdf',
  newYork: 'https://www.tax.ny.gov/pdf/current_forms/it/it201i.pdf',
  oregon: 'https://www.oregon.gov/dor/forms/FormsPubs/form-or-40-inst_101-040-1_2025.pdf',
  pennsylvania:
    'https://www.pa.gov/agencies/revenue/forms-and-publications/pa-personal-income-tax-guide/gross-compensation.html',
} as const;
