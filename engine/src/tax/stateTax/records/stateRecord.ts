import type { PerStatus } from '../../../params/lawPack.ts';

/**
 * A state's income tax law for a year, except for the steps in its `StateLaw`. Amounts are dollars,
 * and fields ending in `Pct` are percentages.
 */
export interface StateRecord {
  /** Two upper-case letters. */
  readonly code: string;
  readonly name: string;
  readonly hasIncomeTax: boolean;
  /** Whether the state taxes some or all of the federally taxed Social Security. */
  readonly taxesSocialSecurity: boolean;

  readonly capitalGainsAsOrdinary: boolean;
  /** Absent: 100 where gains count as ordinary income, else 0. */
  readonly capitalGainsTaxablePct?: number;
  /** `currentYearOnly`: losses of earlier years are not carried forward. Absent: as federal. */
  readonly capitalLossCarryforwardConformity?: 'federal' | 'currentYearOnly';
  /** A year's loss is not deducted from other income. */
  readonly lossesOnlyAgainstGains?: true;

  /**
   * Includes the taxpayers' personal exemptions, unless `StateLaw.exemptions` grants them or they
   * are not modeled.
   */
  readonly standardDeduction: PerStatus<number>;
  /** The tax year for which `standardDeduction` was published. Indexing counts from that year. */
  readonly standardDeductionYear: number;
  /** For each person aged 65 or over. */
  readonly standardDeductionAge65Addition?: PerStatus<number>;
  /** The state uses the federal deduction, with the federal addition from age 65. */
  readonly standardDeductionConformity?: 'federal';
  readonly standardDeductionAge65AdditionConformity?: 'federal';
  readonly standardDeductionStatutoryIndexing?: DeductionIndexing;
  readonly standardDeductionPhaseout?: PerStatus<DeductionPhaseout>;
  /** Absent: the phase-out tests the state's own income. */
  readonly standardDeductionPhaseoutOn?: 'federalAgi';
  /**
   * `all`: the form starts from federal taxable income, with whatever was deducted there. `senior`:
   * it takes over the senior deduction alone.
   */
  readonly takesFederalDeduction?: 'all' | 'senior';
  /** Subtracted from income for each person aged 65 or over, however high the income is. */
  readonly subtractionFromAge65?: number;

  readonly brackets: PerStatus<readonly StateBracketRow[]>;
  readonly bracketsHeadOfHousehold?: readonly StateBracketRow[];
  readonly bracketsMarriedFilingSeparately?: readonly StateBracketRow[];

  readonly retirementPrivate: RetirementRule;
  readonly retirementPublic: RetirementRule;
  /** Whether private and public retirement income share one rule, and so one cap. */
  readonly retirementRuleShared: boolean;
  /**
   * The whole return has one cap: `capPerPerson` times the number of living members from `minAge`
   * on. Absent: each recipient has their own cap.
   */
  readonly retirementCapPerReturn?: true;
  /**
   * How `retirementPrivate` treats a Roth conversion. Absent if it counts like any other retirement
   * income.
   */
  readonly rothConversions?: 'noRetirementIncome' | 'retirementIncomeFrom59Half' | 'exemptFromIras';
  /**
   * If given, the state's own steps must read military pay from `remainingRows`. Otherwise it would
   * be subtracted twice.
   */
  readonly militaryRetirementExclusion?: MilitaryRetirementExclusion;

  /** Absent: the year is split by months. */
  readonly partYear?: PartYearMethod;
  /** Absent reads as `unknown`. */
  readonly directQcdPolicy?: StateQcdPolicy;
}

export interface StateBracketRow {
  readonly lowerBound: number;
  readonly ratePct: number;
  /** The whole tax at `lowerBound`, in place of what the rows below add up to. */
  readonly baseTax?: number;
}

/** How the statute itself indexes the deduction. */
export interface DeductionIndexing {
  readonly firstIndexedYear: number;
  readonly intervalYears: number;
  readonly roundToNearest: number;
  /** Absent: to the nearest, halves up. */
  readonly rounding?: 'down';
  /** `cumulative`: each step indexes the published amount. Absent: that of the step before. */
  readonly basis?: 'cumulative';
}

/**
 * The reductions of all tiers add up. They leave at least `minimum` of the deduction, which
 * includes the addition from 65.
 */
export interface DeductionPhaseout {
  readonly minimum: number;
  readonly tiers: readonly DeductionPhaseoutTier[];
}

interface DeductionPhaseoutTier {
  readonly phaseoutStart: number;
  /**
   * Each started step above `phaseoutStart` costs `reductionPerStep`. If absent, an income above
   * `phaseoutStart` costs that amount once.
   */
  readonly phaseoutStep?: number;
  readonly reductionPerStep: number;
}

export interface RetirementRule {
  readonly kind: 'none' | 'full' | 'capped';
  readonly minAge?: number;
  /** Only for a `capped` rule. */
  readonly capPerPerson?: number;
}

export interface MilitaryRetirementExclusion {
  /** By rising age; the last tier that the recipient has reached applies. */
  readonly byAge: readonly { readonly minAge: number; readonly cap?: number }[];
  /**
   * Survivor benefits: a percentage of each, outside the cap, or counted as retired pay.
   * Absent: not excluded.
   */
  readonly survivor?: number | 'retiredPay';
  /** The part of retired pay that may be excluded. Absent: 100. */
  readonly percent?: number;
  /** Raises the cap by this amount for an owner with wages above it. */
  readonly wageAddition?: number;
  /**
   * If given, the exclusion lasts only five years. They begin with the year given here or with that
   * of the first payment, whichever is later. For retired pay, the exclusion is limited to the
   * wages on the return.
   */
  readonly wageLimitWindowFrom?: number;
  /** What was excluded also uses up the shared retirement cap. */
  readonly reducesGeneralCap?: boolean;
}

export type PartYearMethod = IncomePercentageMethod | ResidentPeriodMethod;

/** The full year's resident tax, times a ratio. */
export interface IncomePercentageMethod extends PartYearShares {
  readonly method: 'incomePercentage';
}

/** The resident months priced on their own, with shares of deduction and exemptions. */
export interface ResidentPeriodMethod extends PartYearShares {
  readonly method: 'residentPeriod';
  readonly standardDeduction: PartYearShare;
  readonly exemptions: PartYearShare;
}

interface PartYearShares {
  readonly ratioBasis: 'federalAgi' | 'stateIncome' | 'stateOverFederalAgi';
  /**
   * Which share of a capped retirement exclusion a part-year resident gets. Absent if this is not
   * known: then it is the share of the resident months.
   */
  readonly exclusionCap?: 'full' | 'viaTaxRatio' | 'retirementShare' | 'incomeRatio' | 'months';
}

export type PartYearShare = 'full' | 'months' | 'incomeRatio';

/** How the state treats a charitable gift paid straight from an IRA. */
export interface StateQcdPolicy {
  readonly kind: 'conforms' | 'conformsWithAdoptedCap' | 'noGeneralFederalExclusion' | 'unknown';
  readonly citation: string;
  readonly effectiveTaxYears: { readonly from: number };
  /** Per owner. Only for `conformsWithAdoptedCap`. */
  readonly annualCap?: number;
}
