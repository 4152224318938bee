import type { ResidencySegment } from '../../model/household.ts';
import type { StateFilingStatus } from '../../params/stateFilingStatus.ts';
import type { HsaAccountYearFact, NjIraOwnerPool } from '../hsaAndNjIraYearFacts.ts';
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import type { StateBasisPool, TaxIssue } from '../taxComputation.ts';
import type { FederalTaxInput } from '../taxInput.ts';
import type { LegacyHsaYearFacts, StateIncomeComponent } from './incomeComponents.ts';
import type { StateRecord } from './records/stateRecord.ts';

/** One tax year of a household: what the federal tax reads, and what only the states ask. */
export interface StateTaxInput extends FederalTaxInput {
  /**
   * Where the household lives at the end of the year. If absent, only `stateResidency` or a flat
   * rate leads to a state tax.
   */
  readonly state?: string | undefined;
  /** In calendar order. */
  readonly stateResidency?: readonly ResidencySegment[] | undefined;
  readonly realizedCapitalGainsBeforeCarryforward?: number | undefined;
  /** Contained in `ordinaryIncome`. */
  readonly usGovernmentInterest?: number | undefined;
  readonly agesAlive?: readonly number[] | undefined;
  /** Given where it differs from `inflationScale`. */
  readonly stateIndexingScale?: number | undefined;
  readonly retirementIncome?: number | undefined;
  readonly privateRetirementIncome?: number | undefined;
  readonly publicPensionIncome?: number | undefined;
  readonly stateRetirementDistributions?: readonly RetirementDistributionFact[] | undefined;
  readonly stateHouseholdFacts?: StateHouseholdFacts | undefined;
  readonly stateHsaAccountYearFacts?: readonly HsaAccountYearFact[] | undefined;
  readonly stateHsaYearFacts?: LegacyHsaYearFacts | undefined;
  readonly stateNjIraOwnerPools?: readonly NjIraOwnerPool[] | undefined;
  /**
   * If this member is present but undefined, the year's gifts are not established, and no state
   * adjustment is made for them.
   */
  readonly stateQcdEventFacts?: readonly StateQcdEvent[] | undefined;
  readonly stateQcdYearFacts?: readonly QcdYearFact[] | undefined;
}

/** A charitable gift of which the event is not known. */
type QcdYearFact = Omit<StateQcdEvent, 'eventId' | 'accountId' | 'directTransfer'>;

/** The only charitable gift of a year, in a simpler form than `StateQcdEvent`. */
export interface LegacyQcdFacts
  extends Pick<
    StateQcdEvent,
    | 'ownerPersonId'
    | 'grossIraDistribution'
    | 'directCharityTransfer'
    | 'federalExcludedAmount'
    | 'federalTaxableAmount'
    | 'federalBasisAllocated'
    | 'residency'
    | 'splitInterest'
    | 'priorAnnualQcdAmountUsed'
  > {
  /** Like all members that follow, only for New Jersey. */
  readonly december31IraValue?: number;
  readonly allAnnualDistributions?: number;
  readonly stateBasisFactsKnown?: boolean;
  readonly unrecoveredNjTaxedContributions?: number;
  readonly stateBasisRecovery?: number;
  readonly fullLiquidation?: boolean;
}

export interface StateTaxOptions {
  /** A flat rate above 0 takes the place of all state rules. */
  readonly overridePct?: number | undefined;
  /** The local tax rate, as the calculator's creator gives it. */
  readonly localPct?: number | undefined;
  /** The local tax rate, as `priceState` reads it. */
  readonly localRatePct?: number | undefined;
  readonly mapParams?: ((record: StateRecord) => StateRecord) | undefined;
  readonly retirementDistributions?: readonly RetirementDistributionFact[] | undefined;
  readonly stateIncomeComponents?: readonly StateIncomeComponent[] | undefined;
  readonly householdFacts?: StateHouseholdFacts | undefined;
  readonly hsaAccounts?: readonly HsaAccountYearFact[] | undefined;
  readonly hsaFacts?: LegacyHsaYearFacts | undefined;
  readonly qcdEvents?: readonly StateQcdEvent[] | undefined;
  readonly qcdEventsWithheld?: boolean | undefined;
  readonly qcdFacts?: LegacyQcdFacts | undefined;
  readonly njIraOwnerPools?: readonly NjIraOwnerPool[] | undefined;
  readonly federalOverride?: FederalOverride | undefined;
  readonly taxableSocialSecurityOverride?: number | undefined;
  readonly standardDeductionPhaseoutIncomeOverride?: number | undefined;
  readonly standardDeductionAllowedOverride?: number | undefined;
  readonly partYearSlice?: PartYearSlice | undefined;
}

/** What the state rules take from the federal return. */
export interface FederalFacts {
  readonly agi: number;
  readonly seniorDeduction: number;
}

export interface FederalOverride extends FederalFacts {
  readonly taxableSocialSecurity?: number | undefined;
}

/** What the return of a part-year resident uses of a full year's figures. */
export interface PartYearSlice {
  readonly deduction: number;
  readonly exemption: number;
  /** The resident months' share of the year, which applies to income without a date. */
  readonly undated: number;
  /** The share of a capped relief that a part-year resident gets. */
  readonly capShare: number;
  /** The whole year's distributions. Absent if `capShare` is 1, or if only their total is known. */
  readonly yearRows?: readonly RetirementDistributionFact[] | undefined;
  readonly personRows?: readonly RetirementDistributionFact[] | undefined;
  /** The gross income as if the household had lived in the state all year. */
  readonly wholeYearGrossIncome?: () => number;
}

/** Why a state's figure is not exact. Each marks the year incomplete. */
export interface StateTaxWarning {
  readonly code: string;
  readonly ruleId?: string;
  readonly message: string;
  readonly missingFacts: readonly string[];
}

/** What one rule of a state changes. A negative delta lowers the state's taxable income. */
export interface StateAdjustment {
  readonly taxableIncomeDelta: number;
  readonly taxCredit: number;
  readonly warnings: readonly StateTaxWarning[];
}

/** One state's return of a year, while its taxable income is worked out. */
export interface StateReturn {
  readonly record: StateRecord;
  readonly input: StateTaxInput;
  readonly options: StateTaxOptions;
  readonly facts: StateHouseholdFacts;
  /** Undefined: the year's retirement income is known in total only. */
  readonly rows: readonly RetirementDistributionFact[] | undefined;
  readonly agesAlive: readonly number[];
  readonly status: StateFilingStatus;
  /** Married and filing together. */
  readonly couple: boolean;
  /** Married and filing together, or a surviving spouse. */
  readonly joint: boolean;
  readonly federal: () => FederalFacts;
  readonly slice: PartYearSlice;
}

/** The year's retirement income, as `StateLaw.retirement` receives it. */
export interface StateRetirementYear extends RetirementDeltaContext {
  readonly record: StateRecord;
  readonly rows: readonly RetirementDistributionFact[];
  /** What the record's military exclusion has left of `rows`. */
  readonly remainingRows: readonly RetirementDistributionFact[];
  readonly householdFacts: StateHouseholdFacts | undefined;
  /** Returns what the record's own rules subtract for the given rows. */
  readonly byRecord: (rows: readonly RetirementDistributionFact[]) => StateAdjustment;
}

export interface RetirementDeltaContext {
  readonly year: number;
  /** A joint return, or that of a surviving spouse. */
  readonly joint: boolean;
  readonly married: boolean;
  /** Computed only when asked for. */
  readonly federal: () => FederalFacts;
}

/** A year's tax on the way to its result, as the states' own pricing steps read it. */
export interface StatePricing {
  readonly record: StateRecord;
  readonly input: StateTaxInput;
  readonly options: StateTaxOptions;
  readonly taxableIncome: number;
  /** The tax by the brackets. For `credit`, it is the tax after the `tax` step. */
  readonly tax: number;
}

export interface PricedTax {
  readonly tax: number;
  readonly warnings: readonly StateTaxWarning[];
}

export interface PricedCredit {
  readonly taxCredit: number;
  readonly warnings: readonly StateTaxWarning[];
}

export interface StateTaxableIncomeResult {
  readonly taxableIncome: number;
  /** The state's adjusted gross income. */
  readonly stateIncome?: number;
  /** Before any relief except that for retirement income. */
  readonly grossIncome?: number;
  readonly taxCredit: number;
  readonly warnings: readonly StateTaxWarning[];
}

export interface StateTaxYearResult {
  /** What the projection charges: `totalTax`. */
  readonly amount: number;
  readonly taxableIncome: number;
  /** After credits. */
  readonly stateTax: number;
  readonly localTax: number;
  readonly totalTax: number;
  readonly taxCredit: number;
  readonly status: 'complete' | 'incomplete';
  readonly warnings: readonly StateTaxWarning[];
  readonly hsaBasisPools?: readonly StateBasisPool[];
  readonly njIraBasisPools?: readonly StateBasisPool[];
  readonly pensionBasisPools?: readonly StateBasisPool[];
  readonly partYear?: PartYearResult;
}

interface PartYearResult {
  readonly slices: readonly PricedSlice[];
  readonly undatedIncomeSpreadByMonths: number;
}

export interface PricedSlice {
  readonly state: string;
  readonly months: number;
  readonly method: 'incomePercentage' | 'residentPeriod' | 'monthsShare' | 'noIncomeTax';
  /** Only for `incomePercentage`. */
  readonly incomeRatio?: number;
  readonly totalTax: number;
}

export interface StateTaxIssue extends StateTaxWarning, TaxIssue {
  readonly missingFacts: readonly string[];
  readonly state: string | undefined;
  readonly year: number;
}
