import type { QcdExecution } from '../actions/charitableGifts/executeAnnualQcds.ts';
import type { QcdPrerequisite } from '../actions/charitableGifts/qcdPrerequisites.ts';
import type { RothConversionExecution } from '../actions/conversions/executeRothConversions.ts';
import type { LinkedGroupExecution } from '../actions/linkedWithdrawals/groupExecution.ts';
import type { RetirementActionPublication } from '../actions/publication/annualPublication.ts';
import type { OrdinaryWithdrawalExecution } from '../actions/withdrawals/executeOrdinaryWithdrawals.ts';
import type { QualifiedAnnuityPayment } from '../income/pensionAndAnnuityIncome.ts';
import type { SettledIraReplay } from '../ira/basis/annualReplay.ts';
import type { InheritedAccountEvidence } from '../ira/inherited/inheritedAccountYear.ts';
import type { RmdShortfallExcise } from '../ira/required/rmdShortfallExcise.ts';
import type {
  OwnedNonRothIraPostGrowthSource,
  PhysicalIraBalance,
  RetirementRuntimeApplicationSource,
  RetirementRuntimeSource,
} from '../ira/sourceSeries/capturedYear.ts';
import type { SocialSecurityStreamRow } from '../socialSecurity/streamRows.ts';
import type { FederalTaxResult } from '../tax/federalIncomeTax.ts';
import type { FilingStatus } from '../tax/filingStatus.ts';
import type { StateTaxInput } from '../tax/stateTax/stateTaxTypes.ts';
import type { TaxComputation } from '../tax/taxComputation.ts';
import type { FederalTaxInput } from '../tax/taxInput.ts';
import type { ElectionYearOwnerRmdObligation } from './annualPass/forcedDistributions/electionYearDistributions.ts';
import type { MagiReading } from './annualPass/healthcare/healthcareExpenses.ts';
import type { YearAcaResult } from './annualPass/healthcare/marketplacePublication.ts';
import type { GuardrailAction } from './annualPass/spending/guardrails.ts';
import type { GoalOutcomeCounts } from './annualPass/spending/oneTimeGoals.ts';
import type { WithdrawalsByCategory } from './annualPass/withdrawals/withdrawalPlan.ts';
import type { YearExpenses } from './annualPass/yearExpenses.ts';
import type { PersonYear } from './annualPass/yearFacts.ts';
import type { IncomeTotals } from './annualPass/yearIncome.ts';
import type { AnnualCashFlowStatement } from './cashFlow/statement.ts';
import type { SpousalElectionRow } from './simulate/spousalOwnership.ts';

/**
 * One projected year, in its own dollars. In each result, the members common to all years come
 * first, in this order. The others follow, and are absent where they do not apply.
 */
export interface YearResult {
  readonly year: number;
  /**
   * Dividing by this factor converts the year's dollars into those of the projection's first year.
   */
  readonly inflationScale: number;
  readonly people: readonly Readonly<Pick<PersonYear, 'personId' | 'ageAttained' | 'alive'>>[];
  readonly filingStatus: FilingStatus;
  readonly incomes: Readonly<IncomeTotals>;
  readonly expenses: Readonly<YearExpenses>;
  /** Without the employers' part. */
  readonly contributions: number;
  readonly ownedNonRothIraContributions: number;
  readonly ownedNonRothIraBalancesBeforeGrowth: Readonly<Record<string, number>>;
  readonly ownedNonRothIraPhysicalBalancesBeforeGrowth: readonly PhysicalIraBalance[];
  readonly ownedNonRothIraPhysicalOpeningBalances: readonly PhysicalIraBalance[];
  readonly ownedRothIraPoolActivity: readonly RothPoolActivity[];
  readonly employerRothAccountActivity: readonly EmployerRothActivity[];
  readonly ownedTraditionalIraAggregateActivity: readonly TraditionalIraActivity[];
  readonly qualifiedAnnuityPayments: readonly QualifiedAnnuityPayment[];
  readonly socialSecurityStreams: readonly SocialSecurityStreamRow[];
  readonly employerMatch: number;
  readonly rmd: number;
  readonly electionYearOwnerRmdObligations?: readonly ElectionYearOwnerRmdObligation[];
  readonly rmdShortfallExciseTax: number;
  readonly rmdShortfallExciseDetails: readonly RmdShortfallExcise[];
  readonly sepp: number;
  readonly inheritedDistribution: number;
  /** The part of `inheritedDistribution` that is taxed as income. */
  readonly inheritedTraditionalDistribution: number;
  readonly inheritedAccounts?: readonly InheritedAccountEvidence[];
  readonly qcd: number;
  readonly rothConversion: number;
  readonly aggregateRothConversionAllocationBalances?: Readonly<Record<string, number>>;
  readonly aggregateRothConversionAllocationDesired?: number;
  readonly retirementRuntimeSource: RetirementRuntimeSource;
  readonly retirementRuntimeApplicationSource: RetirementRuntimeApplicationSource;
  readonly ownedNonRothIraPostGrowthSource: OwnedNonRothIraPostGrowthSource;
  readonly retirementActionExecution?: OrdinaryWithdrawalExecution;
  readonly retirementActionPublication?: RetirementActionPublication;
  readonly conversionLinkedWithdrawalGroupExecution?: LinkedGroupExecution;
  readonly rothConversionActionExecution?: RothConversionExecution;
  readonly qcdActionPrerequisites?: readonly QcdPrerequisite[];
  readonly qcdActionExecution?: QcdExecution;
  /** For early and non-medical withdrawals, and for required distributions that were not taken. */
  readonly penalties: number;
  readonly magi: number;
  readonly aca?: YearAcaResult;
  readonly medicarePremiums: number;
  readonly irmaaSurcharge: number;
  readonly irmaaTier: number;
  readonly irmaaLookbackMagi: number;
  readonly irmaaLookbackMagiSource: MagiReading['source'];
  readonly irmaaLookbackMagiYear: number;
  readonly irmaaNextTierThreshold: number | null;
  /** The year's federal return, computed separately from the plan's own tax calculator. */
  readonly advisoryFederalTax: {
    readonly input: FederalReturnInput;
    readonly detail: FederalTaxResult;
  };
  readonly amt: number;
  readonly ltcgZeroHeadroom: number;
  readonly ssEarningsTestWithheld: number;
  readonly ssdiPaid: number;
  readonly tax: number;
  readonly spousalElectionAtYearEnd?: readonly SpousalElectionRow[];
  readonly spousalOwnerTreatment?: readonly OwnerTreatmentRow[];
  readonly hecmComputation?: {
    readonly status: 'complete' | 'incomplete';
    readonly issues: readonly string[];
  };
  readonly taxComputation?: TaxComputation;
  readonly acceptedTaxInput?: StateTaxInput;
  readonly withdrawals: Readonly<WithdrawalsByCategory>;
  readonly realizedGains: number;
  readonly taxableYield: number;
  readonly taxExemptInterest: number;
  readonly capitalLossUsedAgainstGains: number;
  readonly capitalLossUsedAgainstOrdinary: number;
  readonly capitalLossCarryforwardRemaining: number;
  readonly surplusInvested: number;
  /** What neither the accounts nor reverse mortgages could pay. */
  readonly shortfall: number;
  readonly requiredShortfall: number;
  readonly targetShortfall: number;
  readonly idealShortfall: number;
  readonly excessShortfall: number;
  readonly guardrailAction: GuardrailAction;
  readonly flexibleGoals: Readonly<GoalOutcomeCounts>;
  /** As the year ends, by id: accounts, property, debts, insurance. */
  readonly balances: Readonly<Record<string, number>>;
  readonly investableTotal: number;
  readonly insuranceCashValue: number;
  readonly ladderValue: number;
  readonly deathBenefit: number;
  readonly hecmDraw: number;
  readonly hecmLoanBalance: number;
  readonly netWorth: number;
  /** Only in a run that records it. */
  readonly cashFlow?: AnnualCashFlowStatement;
  /** What spending, taxes and penalties need beyond the year's income. */
  readonly netPortfolioNeed: number;
  readonly unassignedCash: number;
  /**
   * The Form 8606 of everybody who has after-tax money in traditional IRAs. Absent if nobody has
   * any, or if the year's taxes only estimate what the form requires.
   */
  readonly ownedNonRothIraAnnualReplay?: SettledIraReplay;
}

/** What the federal return needs to know about a year. */
export type FederalReturnInput = FederalTaxInput &
  Pick<StateTaxInput, 'realizedCapitalGainsBeforeCarryforward' | 'usGovernmentInterest'>;

export interface OwnerTreatmentRow {
  readonly accountId: string;
  readonly ownerTreatment: boolean;
}

/**
 * How much of a year's withdrawals would be taxed or penalized differently without the Roth
 * contributions that are only assumed, because the plan does not state them.
 */
export interface RothPoolActivity {
  readonly ownerPersonId: string;
  readonly assumedBasisConsequential: { readonly withdrawal: number };
}

export interface EmployerRothActivity extends RothPoolActivity {
  readonly accountId: string;
}

export interface TraditionalIraActivity {
  readonly ownerPersonId: string;
  readonly assumedBasisConsequential: {
    readonly distributions: number;
    readonly conversions: number;
    readonly annuityPayments: number;
  };
}
