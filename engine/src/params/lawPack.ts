/**
 * The figures of federal law and of the federal programs that apply to one calendar year. Packs are
 * values: a changed pack is a new one that shares every untouched record.
 */
export interface ParameterPack {
  readonly year: number;
  readonly federalTax: FederalTaxFigures;
  readonly capitalGains: CapitalGainsFigures;
  readonly niit: NiitFigures;
  readonly ssBenefitTaxation: SsBenefitTaxationFigures;
  readonly contributionLimits: ContributionLimits;
  readonly rmd: RmdFigures;
  readonly annuities: AnnuityFigures;
  readonly hecm: HecmFigures;
  readonly medicare: MedicareFigures;
  readonly socialSecurity: SocialSecurityFigures;
  readonly federalPovertyLine: FederalPovertyLine;
  readonly aca: AcaFigures;
  readonly transferTax: TransferTaxFigures;
}

/** The filing statuses for which the packs hold figures. */
export type PackFilingStatus = 'single' | 'marriedFilingJointly';

export interface PerStatus<Figure> {
  readonly single: Figure;
  readonly marriedFilingJointly: Figure;
}

/** Figures by whole age. */
export type AgeTable = Readonly<Record<number, number>>;

/** Amounts are dollars and fields ending in `Pct` are percentages, here and below. */
interface FederalTaxFigures {
  readonly brackets: PerStatus<readonly TaxBracket[]>;
  readonly standardDeduction: PerStatus<number>;
  /** For each person aged 65 or over. */
  readonly age65Addition: PerStatus<number>;
  /**
   * The cap of the pack's own year. `saltCapForYear` derives from it the caps of the other years in
   * which the cap is raised.
   */
  readonly saltCap: number;
  readonly capitalLossOrdinaryOffsetLimit: number;
  readonly section121Exclusion: PerStatus<number>;
  readonly seniorDeduction: SeniorDeductionFigures;
  readonly amt: AmtFigures;
}

export interface TaxBracket {
  readonly lowerBound: number;
  readonly ratePct: number;
}

interface SeniorDeductionFigures {
  readonly amountPerPerson: number;
  readonly magiPhaseOutStart: PerStatus<number>;
  readonly phaseOutRatePct: number;
  readonly lastApplicableYear: number;
}

interface AmtFigures {
  readonly exemption: PerStatus<number>;
  readonly exemptionPhaseOutStart: PerStatus<number>;
  readonly exemptionPhaseOutRatePct: number;
  readonly rate28StartsAbove: number;
  readonly rate26Pct: number;
  readonly rate28Pct: number;
}

interface CapitalGainsFigures {
  readonly rate15StartsAbove: PerStatus<number>;
  readonly rate20StartsAbove: PerStatus<number>;
}

interface NiitFigures {
  readonly ratePct: number;
  readonly magiThreshold: PerStatus<number>;
}

interface SsBenefitTaxationFigures {
  readonly tier50Start: PerStatus<number>;
  readonly tier85Start: PerStatus<number>;
}

export interface ContributionLimits {
  readonly employee401k: number;
  readonly catchUp50: number;
  /** In place of `catchUp50`, not on top of it. */
  readonly superCatchUp60to63: number;
  readonly rothCatchUpWageThreshold: number;
  readonly ira: number;
  readonly iraCatchUp50: number;
  readonly hsaSelfOnly: number;
  readonly hsaFamily: number;
  readonly hsaCatchUp55: number;
  readonly section415cLimit: number;
  readonly section401a17CompensationLimit: number;
}

interface RmdFigures {
  readonly uniformLifetimeTable: AgeTable;
  readonly singleLifeTable: AgeTable;
  readonly qcdAnnualLimit: number;
}

interface AnnuityFigures {
  readonly qlacPremiumCap: number;
  readonly expectedReturnMultiples: AgeTable;
}

interface HecmFigures {
  readonly principalLimitFactorPctByAge: AgeTable;
  readonly plfExpectedRatePct: number;
  readonly defaultGrowthRatePct: number;
  readonly maximumClaimAmount: number;
  readonly initialMipPct: number;
  readonly annualMipPct: number;
}

interface MedicareFigures {
  readonly partBStandardMonthly: number;
  readonly partDAnnualOutOfPocketThreshold: number;
  readonly irmaaTiers: readonly IrmaaTier[];
}

interface IrmaaTier {
  /**
   * The tier applies to incomes above this figure, the top tier from this figure on. The income is
   * that of two years earlier.
   */
  readonly magiOver: PerStatus<number>;
  readonly applicablePct: number;
  /**
   * As CMS publishes it. Calculated from the standard premium and `applicablePct`, it could be
   * rounded differently.
   */
  readonly partBTotalMonthly: number;
  /** Null while the tier's figure is not verified. */
  readonly partDSurchargeMonthly: number | null;
}

interface SocialSecurityFigures {
  /**
   * `colaPct` and `taxableWageBase` are only displayed: benefits are calculated with
   * `socialSecurity/publishedSeries.ts`.
   */
  readonly colaPct: number;
  readonly taxableWageBase: number;
  readonly earningsTestBelowFraAnnual: number;
  readonly earningsTestFraYearAnnual: number;
  readonly sgaMonthlyNonBlind: number;
}

/** The regions for which HHS publishes poverty guidelines. */
export type FplRegion = 'contiguous' | 'alaska' | 'hawaii';

export type FederalPovertyLine = Readonly<Record<FplRegion, PovertyGuideline>>;

interface PovertyGuideline {
  readonly firstPerson: number;
  readonly perAdditionalPerson: number;
}

export interface AcaFigures {
  readonly applicablePctBelowFirstBreakpoint: number;
  readonly minFplPctForCredit: number;
  readonly applicablePctBreakpoints: readonly AcaBreakpoint[];
  readonly maxFplPctForCredit: number;
}

interface AcaBreakpoint {
  readonly fplPct: number;
  readonly applicablePct: number;
}

interface TransferTaxFigures {
  readonly annualGiftExclusionPerDonee: number;
  readonly basicExclusionAmount: number;
}
