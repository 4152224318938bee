import type { PackFilingStatus, ParameterPack } from '../../params/lawPack.ts';

/** What the conversion model knows of a household. Amounts are in each year's own dollars. */
export interface OptimizerInput {
  readonly years: readonly OptimizerYear[];
  readonly openingTrad: number;
  readonly openingInheritedTrad: number;
  readonly openingOther: number;
  readonly openingTaxable: number;
  /** The taxable accounts' cost basis at the start of the plan, as a fraction of their balance. */
  readonly taxableBasisRatio: number;
  /** One rate for long-term gains instead of the three rates of 0, 15 and 20 %. */
  readonly ltcgRate: number;
  /**
   * Whether Medicare surcharges follow from the income of two years before, not of the same year.
   */
  readonly irmaaLookback: boolean;
  readonly seniorDeduction: boolean;
  /** What heirs pay on pre-tax money, as a fraction. */
  readonly liquidationRate: number;
  /** Turns the last year's dollars into the first year's. */
  readonly realDollarFactor: number;
  readonly options: SolverOptions;
}

export interface OptimizerYear {
  readonly year: number;
  /** The year's law. Unpublished income-tax figures are indexed for inflation. */
  readonly pack: ParameterPack;
  readonly filingStatus: PackFilingStatus;
  /** Absent if a flat rate takes their place, or if the state taxes no income. */
  readonly stateBrackets?: readonly BracketSegment[] | undefined;
  readonly ordinaryIncomeBase: number;
  readonly committedOrdinaryIncome: number;
  readonly forcedDistributionOrdinaryIncomeExclusion: number;
  readonly forcedDistributionCashDiversion: number;
  readonly spendingNeed: number;
  readonly exogenousCash: number;
  readonly unbucketedAssetCash: number;
  /** Null where nothing must be distributed from accounts that are not inherited. */
  readonly rmdDivisor: number | null;
  readonly baselineRmd: number;
  readonly traditionalWithdrawalTaxableFraction: number;
  readonly rothConversionTaxableFraction: number;
  readonly inheritedDistribution: number;
  readonly inheritedDistributionDivisor: number | null;
  readonly peopleAged65Plus: number;
  /**
   * The factor by which Medicare's published income thresholds grow until this year. Prices may
   * grow by another factor.
   */
  readonly inflationScale: number;
  readonly growth: number;
  /**
   * The flat tax rates together, as a fraction: the local one, and the state's if it replaces the
   * brackets.
   */
  readonly stateRate: number;
  readonly tradInflow: number;
  /**
   * Contributions and employer matches, except to traditional accounts. Includes `taxableInflow`.
   */
  readonly otherInflow: number;
  readonly taxableInflow: number;
  /** Absent in years without benefits. */
  readonly ssTaxability?: SsTaxability | undefined;
  readonly capitalGainsBase: number;
  readonly magiTaxExemptInterest: number;
  /** The highest income that keeps the year's premium tax credit. Absent in years without one. */
  readonly acaMagiMax?: number | undefined;
  /** Whether the surcharge follows from the year before, as Medicare grants on form SSA-44. */
  readonly ssa44Redetermination: boolean;
  readonly committedActionMovement?: BucketMovement | undefined;
  readonly exogenousStrategyMovement?: BucketMovement | undefined;
}

export interface SsTaxability {
  readonly ssBenefits: number;
  readonly taxableSsBase: number;
  readonly provisionalIncomeAddbacks: number;
}

/** Income that is taxed at one rate. */
export interface BracketSegment {
  /** Null for the top bracket. */
  readonly width: number | null;
  readonly rate: number;
}

/** A kind of account. The model treats all accounts of a kind as one balance. */
export type BalanceBucket = 'traditional' | 'inheritedTraditional' | 'taxable' | 'other';

/** Positive if money moves into a bucket. */
interface AccountBucketMovement {
  readonly trad: number;
  readonly inheritedTrad: number;
  readonly other: number;
  readonly taxable: number;
}

export interface BucketMovement extends AccountBucketMovement {
  /** Cash that can be spent. */
  readonly proceeds: number;
}

export interface SolverOptions {
  readonly timeLimitSec?: number | undefined;
  readonly maxNodes?: number | undefined;
  /** Returns where the solver's binary is. Needed if the solver cannot find it by itself. */
  readonly locateFile?: LocateFile | undefined;
  readonly maxConversionPerYear?: number | undefined;
  /** Used instead of the solver. */
  readonly solve?: SolveModel | undefined;
}

export type LocateFile = (file: string) => string;

export type SolveModel = (lp: string, limits: SolveLimits) => SolvedModel | Promise<SolvedModel>;

interface SolveLimits {
  readonly output_flag: false;
  readonly time_limit: number;
  readonly mip_max_nodes: number;
}

export interface SolvedModel {
  readonly modelStatus: string;
  readonly primalStatus: string;
  /** Null if no feasible solution was found. Then `columns` is empty. */
  readonly objective: number | null;
  readonly columns: ReadonlyMap<string, number>;
}
