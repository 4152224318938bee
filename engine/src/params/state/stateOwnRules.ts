/*
 * Declares the shapes of the rules that fit just one state, with no logic of its own.
 * `StateOwnRules` gathers them as optional blocks of a state's record, and the interfaces below it
 * give the figures inside each block. `splitRetirementBuckets` copies these blocks through
 * unchanged. In the 2026 tables the rates here are fractions, such as 0.09, while bracket rates
 * are percentages, such as 4.75; mixing the two puts a tax out by a factor of a hundred.
 */
import type { StateFilingStatus } from '../../model/householdYearFacts.ts';

/** The blocks of a state's record that only that state's own rules read. */
export interface StateOwnRules {
  readonly californiaMilitaryExclusions?: CaliforniaMilitaryExclusions;
  readonly coloradoRetirement?: ColoradoRetirement;
  /**
   * The one key that does not name its state; the type ties it to Colorado.
   */
  readonly highAgiFederalDeductionAddback?: ColoradoDeductionAddback;
  readonly connecticutIraDistributionSchedule?: ConnecticutIraDistributionSchedule;
  readonly delawareUnder60Pension?: { readonly ordinaryCap: number; readonly militaryCap: number };
  /**
   * Unlike the block for those under 60, this one has no cap for ordinary pensions.
   */
  readonly delawareMilitaryPension60Plus?: { readonly militaryCap: number };
  readonly idahoQualifiedRetirementCaps?: { readonly single: number; readonly joint: number };
  readonly illinoisPersonalExemption?: IllinoisPersonalExemption;
  readonly iowaAlternateTax?: IowaAlternateTax;
  readonly kansasNamedPlanCodes?: readonly string[];
  readonly marylandPublicSafetySubtraction?: MarylandPublicSafetySubtraction;
  readonly marylandCapitalGainSurtax?: MarylandCapitalGainSurtax;
  readonly massachusettsRates?: MassachusettsRates;
  readonly missouriRetirement?: MissouriRetirement;
  readonly montanaLtcg?: MontanaLtcg;
  readonly newJerseyPensionExclusion?: NewJerseyPensionExclusion;
  readonly oregonRetirementIncomeCredit?: OregonRetirementIncomeCredit;
  readonly rhodeIslandSocialSecurityModification?: RhodeIslandSocialSecurityModification;
  /**
   * Keyed by every filing status, so the compiler rejects a table that leaves one out. The
   * record's flat deduction is zero, which leaves this as the source of the amount.
   */
  readonly southCarolinaSciad?: Readonly<Record<StateFilingStatus, SouthCarolinaSciadRow>>;
  readonly utahRetirementCredits?: UtahRetirementCredits;
  readonly vermontExtras?: VermontExtras;
  /** Per person. */
  readonly virginiaMilitarySubtractionCap?: number;
  readonly virginiaPersonalExemptions?: VirginiaPersonalExemptions;
  readonly virginiaAgeDeduction?: VirginiaAgeDeduction;
  readonly westVirginiaSocialSecurity?: WestVirginiaSocialSecurity;
  readonly westVirginiaExemptions?: WestVirginiaExemptions;
  readonly wisconsinStandardDeduction?: WisconsinStandardDeduction;
}

export interface CaliforniaMilitaryExclusions {
  readonly agiLimitJoint: number;
  readonly agiLimitNonjoint: number;
  readonly retirementCap: number;
  readonly survivorBenefitCap: number;
}

export interface ColoradoRetirement {
  readonly ssAgiJoint: number;
  readonly ssAgiNonjoint: number;
  readonly age65Cap: number;
  readonly age55Cap: number;
}

export interface ColoradoDeductionAddback {
  readonly agiTrigger: number;
  readonly retainSingle: number;
  readonly retainJoint: number;
}

/** The last row that federal AGI has reached gives the fraction of IRA income left untaxed. */
export interface ConnecticutIraDistributionSchedule {
  /**
   * Keep the rows rising by `federalAgiFrom`: the last one reached wins, so a row out of order
   * would override the right one.
   */
  readonly married: readonly ConnecticutIraFraction[];
  readonly unmarried: readonly ConnecticutIraFraction[];
}

export interface ConnecticutIraFraction {
  readonly federalAgiFrom: number;
  readonly fraction: number;
}

export interface IllinoisPersonalExemption {
  readonly basicAllowance: number;
  readonly age65Addition: number;
  readonly agiCutoffNonjoint: number;
  readonly agiCutoffJoint: number;
}

export interface IowaAlternateTax {
  readonly singleThreshold: number;
  readonly jointThreshold: number;
  readonly seniorSingleThreshold: number;
  readonly seniorJointThreshold: number;
  readonly alternateRate: number;
}

export interface MarylandPublicSafetySubtraction {
  readonly amount: number;
  readonly minAge: number;
  readonly planSystemCode: string;
}

/** On the whole net capital gain, when federal AGI is above the threshold. */
export interface MarylandCapitalGainSurtax {
  readonly agiThreshold: number;
  readonly rate: number;
}

export interface MassachusettsRates {
  readonly baseRate: number;
  readonly surtaxRate: number;
  readonly surtaxThreshold: number;
}

export interface MissouriRetirement {
  readonly privateCap: number;
  readonly privatePhaseoutSingle: number;
  readonly privatePhaseoutJoint: number;
  readonly privatePhaseoutMfs: number;
  /** Public pensions are deducted up to this cap, less the Social Security deduction. */
  readonly publicCap: number;
}

/**
 * The threshold for the filer's status divides the lower rate from the upper.
 */
export interface MontanaLtcg {
  readonly lowerRate: number;
  readonly upperRate: number;
  readonly thresholdSingle: number;
  readonly thresholdHoh: number;
  readonly thresholdJoint: number;
}

/**
 * The maximum holds in full up to `fullThrough`; the tiers cover incomes above that, and
 * `grossIncomeLimit` bounds the whole exclusion.
 */
export interface NewJerseyPensionExclusion {
  readonly minAge: number;
  readonly grossIncomeLimit: number;
  readonly fullThrough: number;
  readonly maximum: NewJerseyPerStatus;
  /** By rising income; the last tier that gross income exceeds applies. */
  readonly tiers: readonly {
    /**
     * An income equal to this bound still belongs to the tier before, unlike the Connecticut rows,
     * which apply once reached.
     */
    readonly grossIncomeAbove: number;
    readonly percent: NewJerseyPerStatus;
  }[];
}

/**
 * Only two groups are told apart; separate filers have no amount of their own.
 */
export interface NewJerseyPerStatus {
  readonly marriedFilingJointly: number;
  readonly unmarried: number;
}

/**
 * With the 2026 figures the credit cannot pass 9% of the pension ceiling: 675 for a single filer,
 * 1,350 for a joint return.
 */
export interface OregonRetirementIncomeCredit {
  readonly rate: number;
  readonly pensionCeilingSingle: number;
  readonly pensionCeilingJoint: number;
  readonly incomeThresholdSingle: number;
  readonly incomeThresholdJoint: number;
}

export interface RhodeIslandSocialSecurityModification {
  readonly nonjointAgiLimit: number;
  readonly jointAgiLimit: number;
  /**
   * May be left out, so a reader has to allow for undefined.
   */
  readonly minAge?: number;
}

export interface SouthCarolinaSciadRow {
  /**
   * The phaseout ends at `phaseoutStart` plus `phaseoutRange`: for a single filer in 2026, 40,000
   * + 55,000 = 95,000.
   */
  readonly base: number;
  readonly phaseoutStart: number;
  readonly phaseoutRange: number;
  readonly reductionIncrement: number;
}

export interface UtahRetirementCredits {
  /**
   * Repeats the rate of the state's single bracket as a fraction, 0.0445 for 4.45, so the two must
   * change together.
   */
  readonly taxRate: number;
  /**
   * Credit lost per dollar of income above the threshold. One claimant's 450 at 0.025 lasts for
   * 18,000, so a single filer's is gone at 43,000.
   */
  readonly phaseoutRate: number;
  readonly retirementCreditPerEligibleClaimant: number;
  /** An ISO date. */
  readonly latestEligibleBirthDate: string;
  readonly retirementThresholds: Readonly<Record<StateFilingStatus, number>>;
  readonly socialSecurityThresholds: Readonly<Record<StateFilingStatus, number>>;
}

/**
 * Civil service and military pensions each have a full range and a point where nothing is left,
 * 55,000 and 65,000 for nonjoint civil service filers in 2026. The military limits do not vary by
 * status.
 */
export interface VermontExtras {
  readonly minimumTaxAgiThreshold: number;
  readonly minimumTaxRate: number;
  readonly civilServiceCap: number;
  readonly civilServiceFullThroughNonjoint: number;
  readonly civilServiceFullThroughJoint: number;
  readonly civilServiceZeroAtNonjoint: number;
  readonly civilServiceZeroAtJoint: number;
  readonly militaryFullThrough: number;
  readonly militaryZeroAt: number;
}

export interface VirginiaPersonalExemptions {
  readonly perExemption: number;
  readonly perAgedTaxpayer: number;
}

export interface VirginiaAgeDeduction {
  readonly amount: number;
  readonly minAge: number;
  /** An ISO date; the income test is for those born later. */
  readonly fullAmountBornOnOrBefore: string;
  readonly singleAfagiThreshold: number;
  readonly marriedAfagiThreshold: number;
}

/**
 * In 2025 a nonjoint filer with AGI of 60,000 is above the threshold and takes the listed
 * fraction, 0.65; from `fullExclusionFrom` on, income no longer matters.
 */
export interface WestVirginiaSocialSecurity {
  readonly nonjointAgiThreshold: number;
  readonly jointAgiThreshold: number;
  /** A year that is not listed gave no subtraction. */
  readonly aboveThresholdFractionByYear: Readonly<Record<number, number>>;
  readonly fullExclusionFrom: number;
}

export interface WestVirginiaExemptions {
  readonly qualifyingFederalSystemCodes: readonly string[];
  readonly perExemption: number;
  /** For a filer whom another return claims as a dependent, IRC § 151(d)(2). */
  readonly zeroExemptionIrc151d2: number;
  readonly survivingSpouseAdditional: number;
  /**
   * Matches the 8,000 cap in the record's general retirement rule for 2026, so a change to one
   * calls for a look at the other.
   */
  readonly age65ResidualCap: number;
  readonly namedPublicCombinedCapPerPerson: number;
}

/** Stands in place of the record's flat deduction, which is only its maximum. */
export interface WisconsinStandardDeduction {
  /**
   * The 2026 `maximum` here and in the joint row repeats the record's flat deduction; keep them
   * equal.
   */
  readonly single: WisconsinDeductionRow;
  readonly marriedFilingJointly: WisconsinDeductionRow;
  readonly marriedFilingSeparately: WisconsinDeductionRow;
  /** From `secondSegmentStart` on, the single filer's line. */
  readonly headOfHousehold: WisconsinDeductionRow & { readonly secondSegmentStart: number };
  /**
   * Counted per person, apart from the deduction: a couple both 65 or over in 2026 has 2 × 700 + 2
   * × 250 = 1,900.
   */
  readonly exemptionPerPerson: number;
  readonly age65Addition: number;
}

/**
 * The deduction is `maximum` less `phaseRate` times the income above `phaseStart`. For a single
 * filer in 2026, 13,960 / 0.12 is about 116,333, which added to 20,120 gives the `zeroAt` of
 * 136,453. The fields depend on one another, so change them as a set.
 */
export interface WisconsinDeductionRow {
  readonly maximum: number;
  readonly fullThrough: number;
  readonly phaseStart: number;
  readonly phaseRate: number;
  readonly zeroAt: number;
}
