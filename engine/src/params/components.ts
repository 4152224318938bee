import type { ParameterPack } from './lawPack.ts';
import { ACA_COVERAGE_YEARS, HSA_LIMIT_YEARS } from './yearTables.ts';

/** A group of the law pack's figures, and the years for which it is loaded. */
export interface ParameterComponent {
  readonly key: ParameterComponentKey;
  readonly publisher: string;
  /** When the next year's figures usually appear; null where nothing appears yearly. */
  readonly publishes: string | null;
  /** Whether figures that stand in for a later year grow with inflation. */
  readonly projectedWhenUnpublished: boolean;
  /** What the figures are called within a sentence: `tax brackets`. */
  readonly label: string;
  /** The fields of the pack that belong to the component. */
  readonly fields: readonly FieldPath[];
  /** Ascending by year. */
  readonly years: readonly ParameterComponentYear[];
  /** True where the figures are read through a year table of their own, never through the pack. */
  readonly resolvedOutsideThePack?: boolean;
}

export interface ParameterComponentYear {
  readonly year: number;
  readonly source: string;
  /**
   * A figure for each field. Absent for the year of an enacted pack, which holds them, and for
   * components that are `resolvedOutsideThePack`.
   */
  readonly values?: FieldValues;
}

/** A field of the pack by its path: `federalTax.amt.exemption`. */
export type FieldPath = PathIn<ParameterPack>;

/** Figures by their paths in the pack, each with the type that it has there. */
export type FieldValues = { readonly [Path in FieldPath]?: ValueAt<ParameterPack, Path> };

type PathIn<Figures> = Figures extends number | readonly unknown[]
  ? never
  : { [Name in keyof Figures & string]: Name | `${Name}.${PathIn<Figures[Name]>}` }[keyof Figures &
      string];

type ValueAt<Figures, Path extends string> = Path extends `${infer Name}.${infer Rest}`
  ? Name extends keyof Figures
    ? ValueAt<Figures[Name], Rest>
    : never
  : Path extends keyof Figures
    ? Figures[Path]
    : never;

export type ParameterComponents = Readonly<Record<ParameterComponentKey, ParameterComponent>>;

/** Which year's figures a component gives for an asked year. */
export interface ComponentLookup {
  readonly key: ParameterComponentKey;
  readonly baseYear: number;
  /**
   * Whether figures of another year stand in for missing ones. False for components without a
   * yearly publication, whose figures stay in force.
   */
  readonly standIn: boolean;
  readonly source: string;
}

export type ComponentLookups = Readonly<Record<ParameterComponentKey, ComponentLookup>>;

/** The order in which `composeParameterPack` lays the components over a pack. */
export const PARAMETER_COMPONENT_KEYS = [
  'irsIncomeTax',
  'irsRetirementPlanLimits',
  'irsHsaLimits',
  'ssaProgram',
  'cmsMedicare',
  'hudHecm',
  'hhsPovertyAndAca',
  'statute',
  'tablesAndDefaults',
] as const;

export type ParameterComponentKey = (typeof PARAMETER_COMPONENT_KEYS)[number];

/** The year of the enacted pack, which holds figures of every component. */
export const BASE_YEAR = 2026;

export const PARAMETER_COMPONENTS: ParameterComponents = {
  irsIncomeTax: {
    key: 'irsIncomeTax',
    publisher: 'IRS, revenue procedure of annual inflation adjustments',
    publishes: 'October',
    projectedWhenUnpublished: true,
    label: 'tax brackets',
    fields: [
      'federalTax.brackets',
      'federalTax.standardDeduction',
      'federalTax.age65Addition',
      'federalTax.amt.exemption',
      'federalTax.amt.exemptionPhaseOutStart',
      'federalTax.amt.rate28StartsAbove',
      'capitalGains',
      'transferTax',
    ],
    years: [{ year: BASE_YEAR, source: 'Rev. Proc. 2025-32' }],
  },
  irsRetirementPlanLimits: {
    key: 'irsRetirementPlanLimits',
    publisher: 'IRS, notice of retirement-plan limits',
    publishes: 'November',
    projectedWhenUnpublished: true,
    label: 'retirement-plan limits (with the QCD limit)',
    fields: [
      'contributionLimits.employee401k',
      'contributionLimits.catchUp50',
      'contributionLimits.superCatchUp60to63',
      'contributionLimits.rothCatchUpWageThreshold',
      'contributionLimits.ira',
      'contributionLimits.iraCatchUp50',
      'contributionLimits.section415cLimit',
      'contributionLimits.section401a17CompensationLimit',
      'rmd.qcdAnnualLimit',
      'annuities.qlacPremiumCap',
    ],
    years: [{ year: BASE_YEAR, source: 'Notice 2025-67' }],
  },
  irsHsaLimits: {
    key: 'irsHsaLimits',
    publisher: 'IRS, revenue procedure of HSA limits (hsaLimitYears)',
    publishes: 'May',
    projectedWhenUnpublished: true,
    label: 'HSA limits',
    fields: ['contributionLimits.hsaSelfOnly', 'contributionLimits.hsaFamily'],
    years: HSA_LIMIT_YEARS.map(({ year, source }) => ({ year, source })),
    resolvedOutsideThePack: true,
  },
  ssaProgram: {
    key: 'ssaProgram',
    publisher: 'SSA, cost-of-living adjustment fact sheet',
    publishes: 'mid-October',
    projectedWhenUnpublished: true,
    label: 'Social Security figures',
    fields: ['socialSecurity'],
    years: [{ year: BASE_YEAR, source: 'SSA 2026 COLA fact sheet; 90 FR 49047' }],
  },
  cmsMedicare: {
    key: 'cmsMedicare',
    publisher: 'CMS, Medicare Parts A and B premiums and IRMAA',
    publishes: 'mid-November',
    projectedWhenUnpublished: true,
    label: 'Medicare premiums',
    fields: ['medicare'],
    years: [{ year: BASE_YEAR, source: 'CMS 2026 Medicare Parts A & B premiums and deductibles' }],
  },
  hudHecm: {
    key: 'hudHecm',
    publisher: 'HUD, mortgagee letter of the HECM maximum claim amount',
    publishes: 'mid-December',
    projectedWhenUnpublished: false,
    label: 'the HECM limit',
    fields: ['hecm.maximumClaimAmount'],
    years: [{ year: BASE_YEAR, source: 'Mortgagee Letter 2025-22' }],
  },
  hhsPovertyAndAca: {
    key: 'hhsPovertyAndAca',
    publisher:
      'HHS poverty guidelines and the IRS applicable percentage table, by coverage year (acaCoverageYears)',
    publishes: 'January (HHS) and summer (IRS)',
    projectedWhenUnpublished: false,
    label: 'premium tax credit figures',
    fields: ['federalPovertyLine', 'aca'],
    years: ACA_COVERAGE_YEARS.map((block) => ({
      year: block.coverageYear,
      source: `${block.applicablePercentageSource}; ${block.povertyGuidelineSource}`,
    })),
    resolvedOutsideThePack: true,
  },
  statute: {
    key: 'statute',
    publisher: 'Statute (no yearly publication)',
    publishes: null,
    projectedWhenUnpublished: false,
    label: 'statutory amounts',
    fields: [
      'federalTax.saltCap',
      'federalTax.capitalLossOrdinaryOffsetLimit',
      'federalTax.section121Exclusion',
      'federalTax.seniorDeduction',
      'federalTax.amt.exemptionPhaseOutRatePct',
      'federalTax.amt.rate26Pct',
      'federalTax.amt.rate28Pct',
      'niit',
      'ssBenefitTaxation',
      'contributionLimits.hsaCatchUp55',
    ],
    years: [{ year: BASE_YEAR, source: 'Internal Revenue Code' }],
  },
  tablesAndDefaults: {
    key: 'tablesAndDefaults',
    publisher: 'Regulation tables and Corvanta planning defaults (no yearly publication)',
    publishes: null,
    projectedWhenUnpublished: false,
    label: 'life-expectancy tables and planning defaults',
    fields: [
      'rmd.uniformLifetimeTable',
      'rmd.singleLifeTable',
      'annuities.expectedReturnMultiples',
      'hecm.principalLimitFactorPctByAge',
      'hecm.plfExpectedRatePct',
      'hecm.defaultGrowthRatePct',
      'hecm.initialMipPct',
      'hecm.annualMipPct',
    ],
    years: [
      { year: BASE_YEAR, source: 'Treas. Reg. 1.401(a)(9)-9; IRS Pub. 939; HUD HECM tables' },
    ],
  },
};
