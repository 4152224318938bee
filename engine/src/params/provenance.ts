/*
 * Builds the citations that tell readers where the figures come from. When the module loads, it
 * looks up the law of the latest fully loaded year, takes the amounts from its pack and the names
 * of the documents from its components, and writes both into finished texts. Newly loaded figures
 * thus reach those texts by themselves, while sources without placeholders keep their fixed
 * wording. The helper functions at the end are called while the list is being built, so the
 * constants they read, `usd` and `medicare`, must be set before it.
 */
import type { PackFilingStatus, PerStatus } from './lawPack.ts';
import { acaParametersForCoverageYear, hsaLimitsForYear } from './lookups.ts';
import { LATEST_PACK_YEAR, packForYear } from './packForYear.ts';
import { REAL_YIELD_CURVE_2026, TRUSTEES_DEFAULT_SS_HAIRCUT } from './planningFigures.ts';
import { ACA_COVERAGE_YEARS, HSA_LIMIT_YEARS } from './yearTables.ts';

/** Where a group of figures was published, as screens and reports cite it. */
export interface ParameterSource {
  /**
   * Other code finds a source by this id, so it must occur once in the list and stay the same when
   * the label or the figures change.
   */
  readonly id: string;
  readonly label: string;
  /** The figures as readers see them. The text may contain web addresses. */
  readonly figures: string;
  /**
   * For IRS guidance this is derived from the component's `source`, such as "IRS, Notice 2025-67".
   * Elsewhere it is fixed text or taken from the data.
   */
  readonly publisher: string;
  readonly url: string;
}

/**
 * Drops the decimals of whole amounts only: 111,000 becomes "$111,000", while 202.9 becomes
 * "$202.90".
 */
const usd = new Intl.NumberFormat('en-US', {
  style: 'currency',
  currency: 'USD',
  trailingZeroDisplay: 'stripIfInteger',
});

/**
 * The year is the earliest among the agencies' latest years. If one agency's figures reach 2027
 * and another's end with 2026, the texts still describe 2026, so that amounts of different years
 * are not mixed.
 */
const { pack, components } = packForYear(LATEST_PACK_YEAR);
/**
 * Taken apart at module level because both the list and the separately exported source below use
 * these parts.
 */
const { federalTax, capitalGains, niit, ssBenefitTaxation, transferTax } = pack;
/**
 * `medicare` is also read by `surchargeThresholds`, so it has to be set before the list calls that
 * function.
 */
const { contributionLimits, rmd, annuities, hecm, medicare, socialSecurity } = pack;
/**
 * The marketplace entry describes every loaded coverage year but has a single link, which leads to
 * the guidance for this year.
 */
const { applicablePercentageSource } = acaParametersForCoverageYear(LATEST_PACK_YEAR).params;
/**
 * As above, the HSA entry lists every loaded year, while its publisher and link come from this
 * one.
 */
const { source: hsaSource } = hsaLimitsForYear(LATEST_PACK_YEAR).params;

/**
 * Exported on its own and also placed in the list as the same object, so both uses show the same
 * text. Only the QCD limit comes from the pack. The ages and the edition of the table are fixed
 * wording and have to be edited by hand when they change.
 */
export const RMD_QCD_PARAMETER_SOURCE: ParameterSource = {
  id: 'rmd-qcd',
  label: 'Required minimum distributions & QCD',
  figures: `IRS Uniform Lifetime Table (Pub 590-B, 2022+); RMDs begin at age 73–75 per SECURE 2.0; QCD exclusion limit ${usd.format(rmd.qcdAnnualLimit)}.`,
  publisher: 'IRS Publication 590-B',
  url: 'https://www.irs.gov/retirement-plans/retirement-plan-and-ira-required-minimum-distributions-faqs',
};

/**
 * Also a member of the list below. Its text names the years of the table and of the report
 * outright, so it does not follow the loaded figures.
 */
export const PERIOD_LIFE_TABLE_SOURCE: ParameterSource = {
  id: 'period-life-table',
  label: 'Life expectancy',
  figures:
    'SSA period life table of 2023, as used in the 2026 Trustees Report: the chance of living on, by age and sex.',
  publisher: 'Social Security Administration, Actuarial Life Table',
  url: 'https://www.ssa.gov/oact/STATS/table4c6.html',
};

/**
 * The published sources of law, life expectancy and market figures, in the order in which they are
 * shown.
 */
export const PARAMETER_PROVENANCE: readonly ParameterSource[] = [
  {
    id: 'federal-income-tax',
    label: 'Federal income tax',
    figures: [
      `Standard deduction ${byStatus(federalTax.standardDeduction)}`,
      `${byStatus(federalTax.age65Addition)} more for each person aged 65 or over`,
      `long-term gains untaxed up to a taxable income of ${byStatus(capitalGains.rate15StartsAbove)}`,
      `AMT exemption ${byStatus(federalTax.amt.exemption)}`,
      `gift exclusion ${usd.format(transferTax.annualGiftExclusionPerDonee)} for each recipient.`,
    ].join('; '),
    ...irsGuidance(components.irsIncomeTax.source),
  },
  {
    id: 'statutory-amounts',
    label: 'Amounts fixed by statute',
    figures: [
      `State and local taxes deductible up to ${usd.format(federalTax.saltCap)} in ${components.statute.baseYear}`,
      `capital losses against other income up to ${usd.format(federalTax.capitalLossOrdinaryOffsetLimit)} a year`,
      `home-sale exclusion ${byStatus(federalTax.section121Exclusion)}`,
      `senior deduction ${usd.format(federalTax.seniorDeduction.amountPerPerson)} a person through ${federalTax.seniorDeduction.lastApplicableYear}`,
      `net investment income tax ${niit.ratePct}% above ${byStatus(niit.magiThreshold)}`,
      `Social Security benefits taxable above ${byStatus(ssBenefitTaxation.tier50Start)}.`,
    ].join('; '),
    publisher: 'Internal Revenue Code',
    url: 'https://www.law.cornell.edu/uscode/text/26',
  },
  {
    id: 'state-income-tax',
    label: 'State income tax',
    figures:
      'Brackets, standard deductions and the treatment of Social Security, pensions and capital gains in force in 2026 for all 50 states and DC, with the changes enacted for later years. Some credits, personal exemptions and income tests of single states are left out.',
    publisher: 'Tax Foundation, State Individual Income Tax Rates and Brackets, 2026',
    url: 'https://taxfoundation.org/data/all/state/state-income-tax-rates-2026/',
  },
  {
    id: 'social-security',
    label: 'Social Security',
    figures: [
      `Cost-of-living adjustment ${socialSecurity.colaPct}%`,
      `taxable wages up to ${usd.format(socialSecurity.taxableWageBase)}`,
      `earnings test above ${usd.format(socialSecurity.earningsTestBelowFraAnnual)}, in the year of full retirement age above ${usd.format(socialSecurity.earningsTestFraYearAnnual)}`,
      `default benefit cut of ${TRUSTEES_DEFAULT_SS_HAIRCUT.cutPct}% from ${TRUSTEES_DEFAULT_SS_HAIRCUT.fromYear}, after the 2026 Trustees Report.`,
    ].join('; '),
    publisher: 'Social Security Administration',
    url: 'https://www.ssa.gov/oact/cola/cbb.html',
  },
  PERIOD_LIFE_TABLE_SOURCE,
  {
    id: 'medicare-irmaa',
    label: 'Medicare premiums & IRMAA',
    figures: [
      `Part B ${usd.format(medicare.partBStandardMonthly)} a month`,
      `surcharges where the income of two years earlier was above ${surchargeThresholds('single')} single or ${surchargeThresholds('marriedFilingJointly')} joint`,
      `Part D costs capped at ${usd.format(medicare.partDAnnualOutOfPocketThreshold)} a year.`,
    ].join('; '),
    publisher: components.cmsMedicare.source,
    url: 'https://www.cms.gov/newsroom/fact-sheets/2026-medicare-parts-b-premiums-deductibles',
  },
  {
    id: 'premium-tax-credit',
    label: 'Marketplace premium tax credit',
    figures: ACA_COVERAGE_YEARS.map(
      ({ coverageYear, aca, federalPovertyLine, ...sources }) =>
        `${coverageYear}: for incomes from ${aca.minFplPctForCredit}% to ${aca.maxFplPctForCredit}% of the poverty line, in most states ${usd.format(federalPovertyLine.contiguous.firstPerson)} for one person and ${usd.format(federalPovertyLine.contiguous.perAdditionalPerson)} for each further one (${sources.applicablePercentageSource}; ${sources.povertyGuidelineSource}).`,
    ).join(' '),
    ...irsGuidance(applicablePercentageSource),
  },
  {
    id: 'retirement-plan-limits',
    label: 'Retirement-plan limits',
    figures: [
      `401(k) deferrals ${usd.format(contributionLimits.employee401k)}, from age 50 ${usd.format(contributionLimits.catchUp50)} more, from 60 to 63 ${usd.format(contributionLimits.superCatchUp60to63)} more`,
      `IRA ${usd.format(contributionLimits.ira)}, from age 50 ${usd.format(contributionLimits.iraCatchUp50)} more`,
      `QLAC premiums ${usd.format(annuities.qlacPremiumCap)}.`,
    ].join('; '),
    ...irsGuidance(components.irsRetirementPlanLimits.source),
  },
  {
    id: 'hsa-limits',
    label: 'HSA limits',
    figures: HSA_LIMIT_YEARS.map(
      ({ year, source, selfOnly, family }) =>
        `${year}: ${usd.format(selfOnly)} self-only, ${usd.format(family)} family (${source}).`,
    ).join(' '),
    ...irsGuidance(hsaSource),
  },
  RMD_QCD_PARAMETER_SOURCE,
  {
    id: 'annuity-multiples',
    label: 'Taxable share of annuity payments',
    figures: 'Expected-return multiples of Table V, by age at the start of a life annuity.',
    publisher: 'IRS Publication 939',
    url: 'https://www.irs.gov/publications/p939',
  },
  {
    id: 'reverse-mortgage',
    label: 'Reverse mortgages (HECM)',
    figures: `Maximum claim amount ${usd.format(hecm.maximumClaimAmount)}; mortgage insurance ${hecm.initialMipPct}% up front and ${hecm.annualMipPct}% a year.`,
    publisher: `HUD, ${components.hudHecm.source}`,
    url: 'https://www.hud.gov/program_offices/administration/hudclips/letters/mortgagee',
  },
  {
    id: 'real-yield-curve',
    label: 'Real yields',
    figures: `As of ${REAL_YIELD_CURVE_2026.asOfIso}: ${REAL_YIELD_CURVE_2026.points
      .map((point) => `${point.realYieldPct}% for ${point.maturityYears} years`)
      .join(', ')}.`,
    publisher: REAL_YIELD_CURVE_2026.source,
    url: 'https://home.treasury.gov/resource-center/data-chart-center/interest-rates/TextView?type=daily_treasury_real_yield_curve',
  },
  {
    id: 'market-history',
    label: 'Market history',
    figures:
      'Yearly returns of US stocks and 10-year Treasury bonds, and inflation by the consumer price index (https://www.bls.gov/cpi/), from 1928 to 2025.',
    publisher: 'Aswath Damodaran, NYU Stern, Historical Returns on Stocks, Bonds and Bills',
    url: 'https://pages.stern.nyu.edu/~adamodar/New_Home_Page/datafile/histretSP.html',
  },
];

/** The address of a revenue procedure or notice follows from its number: "Notice 2025-67". */
function irsGuidance(source: string): Pick<ParameterSource, 'publisher' | 'url'> {
  // Whatever does not start with "Notice" is taken for a revenue procedure, so a source of another
  // kind would get an address of that series.
  const series = source.startsWith('Notice') ? 'n' : 'rp';
  // Skips the last space and the two digits of the century: "Rev. Proc. 2025-32" leaves "25-32".
  // The source must therefore end in a four-digit year and a number, with nothing after them.
  const number = source.slice(source.lastIndexOf(' ') + 3);
  return {
    publisher: `IRS, ${source}`,
    url: `https://www.irs.gov/pub/irs-drop/${series}-${number}.pdf`,
  };
}

/**
 * Amounts of 16,100 and 32,200 give "$16,100 single or $32,200 joint". The callers set their own
 * words before and after it, so it has no closing punctuation.
 */
function byStatus({ single, marriedFilingJointly }: PerStatus<number>): string {
  return `${usd.format(single)} single or ${usd.format(marriedFilingJointly)} joint`;
}

/**
 * Lists the income above which each surcharge tier begins, in the order of the pack's tiers, as in
 * "$109,000, $137,000" and so on. It reads the module's `medicare` and therefore describes the
 * same year as the other texts.
 */
function surchargeThresholds(status: PackFilingStatus): string {
  return medicare.irmaaTiers.map((tier) => usd.format(tier.magiOver[status])).join(', ');
}
