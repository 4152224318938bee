import type { InheritedAccountEvidence } from '../../../ira/inherited/inheritedAccountYear.ts';
import type { OwnerRmdPlan } from '../../../ira/required/ownerRmdPlan.ts';
import type { RmdShortfallExcise } from '../../../ira/required/rmdShortfallExcise.ts';
import type { LegacyQcdCharacterization } from '../../../ira/sourceSeries/capturedYear.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import type { StateQcdEvent } from '../../../tax/qcdEventFacts.ts';
import type { RetirementDistributionFact } from '../../../tax/retirementDistributionFacts.ts';
import type { NamedActionResults } from '../namedActions/namedActions.ts';
import type { ElectionYearOwnerRmdObligation } from './electionYearDistributions.ts';

/**
 * What leaves retirement accounts in a year whether or not the household wants it to, and what it gives
 * or converts by name. The phase's steps fill it in their order; later phases only read it. Money is in
 * the year's dollars.
 */
export interface ForcedDistributions {
  /** Whether an account is one of its owner's IRAs this year: a surviving spouse's can become one. */
  readonly isAggregatedIraThisYear: (account: BalanceAccount) => boolean;
  /** The same for any retirement account: whether it was never inherited, or is the spouse's own now. */
  readonly isOwnersThisYear: (account: BalanceAccount) => boolean;

  rmdTotal: number;
  rmdNontaxable: number;
  ownedIraRmdTotal: number;
  readonly ownedIraRmdGrossByOwner: Map<string, number>;
  readonly rmdTakeByAccount: ReadonlyMap<string, number>;
  readonly rmdObligationByAccount: ReadonlyMap<string, number>;
  readonly iraRmdRequiredByOwner: Map<string, number>;
  readonly iraRmdUnsatisfiedByOwner: Map<string, number>;
  readonly rmdShortfallObligations: OwnerRmdPlan['rmdShortfallObligations'];
  rmdShortfallExciseResults: readonly RmdShortfallExcise[];
  rmdShortfallExciseTax: number;

  seppTotal: number;
  seppNontaxable: number;

  inheritedTotal: number;
  inheritedOrdinaryIncome: number;
  inheritedRothForced: number;
  inheritedRothTaxCharacterIncomplete: boolean;
  readonly inheritedAccounts: InheritedAccountEvidence[];
  readonly electionYearOwnerRmdObligations: ElectionYearOwnerRmdObligation[];
  /** What is not known of deadlines by which inherited accounts had to be empty. */
  readonly inheritedDeadlineObservationIssues: {
    readonly accountId: string;
    readonly reason: string;
  }[];

  /** The household's gifts out of IRAs, all together. */
  qcd: number;
  /** What of the recurring gift was sent on out of required distributions, and never reached the household. */
  qcdFromRmd: number;
  qcdIncomeOffset: number;
  qcdNonQualifiedOrdinaryIncome: number;
  qcdFromRmdByOwner: ReadonlyMap<string, number>;
  qcdGrossByOwner: ReadonlyMap<string, number>;
  readonly qcdQualifiedFromRmdByOwner: Map<string, number>;
  readonly deferredLegacyQcdDistributions: DeferredGiftDraw[];
  readonly legacyQcdCharacterizations: LegacyQcdCharacterization[];

  annuityPaymentNontaxable: number;
  readonly annuityStateBasisReturnByAccount: Map<string, number>;

  /** Null: the household planned nothing by name for this year. */
  namedActions: NamedActionResults | null;
  retirementActionCash: number;
  retirementActionEquityCompensation: number;
  retirementActionProceeds: number;
  retirementActionTaxableProceeds: number;
  retirementActionCapitalGainOrLoss: number;
  namedRothConversionExecuted: number;
  namedRothConversionNontaxable: number;

  /** What federal income includes of each account's forced distributions. */
  readonly stateForcedTaxableByAccount: Map<string, number>;
  readonly stateForcedGrossByAccount: Map<string, number>;
  readonly stateQcdEvents: StateQcdEvent[];
  /** Undefined: the year's gifts are not established. */
  stateQcdEventFacts: readonly StateQcdEvent[] | undefined;
  stateRetirementDistributionFacts: readonly RetirementDistributionFact[];
}

/** What the recurring gift took out of an IRA. */
export interface DeferredGiftDraw {
  readonly ownerId: string;
  readonly amount: number;
  readonly producerOccurrenceKey: string;
  readonly sourceAccountId: string;
  readonly mutationOrdinal: number;
}

export function noForcedDistributions(
  isOwnersThisYear: ForcedDistributions['isOwnersThisYear'],
  owners: Pick<
    OwnerRmdPlan,
    | 'rmdTakeByAccount'
    | 'rmdObligationByAccount'
    | 'iraRmdRequiredByOwner'
    | 'iraRmdUnsatisfiedByOwner'
    | 'rmdShortfallObligations'
  >,
): ForcedDistributions {
  return {
    isOwnersThisYear,
    isAggregatedIraThisYear: (account) =>
      account.type === 'traditional' && account.kind === 'ira' && isOwnersThisYear(account),
    rmdTotal: 0,
    rmdNontaxable: 0,
    ownedIraRmdTotal: 0,
    ownedIraRmdGrossByOwner: new Map(),
    rmdTakeByAccount: owners.rmdTakeByAccount,
    rmdObligationByAccount: owners.rmdObligationByAccount,
    iraRmdRequiredByOwner: owners.iraRmdRequiredByOwner,
    iraRmdUnsatisfiedByOwner: owners.iraRmdUnsatisfiedByOwner,
    rmdShortfallObligations: owners.rmdShortfallObligations,
    rmdShortfallExciseResults: [],
    rmdShortfallExciseTax: 0,
    seppTotal: 0,
    seppNontaxable: 0,
    inheritedTotal: 0,
    inheritedOrdinaryIncome: 0,
    inheritedRothForced: 0,
    inheritedRothTaxCharacterIncomplete: false,
    inheritedAccounts: [],
    electionYearOwnerRmdObligations: [],
    inheritedDeadlineObservationIssues: [],
    qcd: 0,
    qcdFromRmd: 0,
    qcdIncomeOffset: 0,
    qcdNonQualifiedOrdinaryIncome: 0,
    qcdFromRmdByOwner: new Map(),
    qcdGrossByOwner: new Map(),
    qcdQualifiedFromRmdByOwner: new Map(),
    deferredLegacyQcdDistributions: [],
    legacyQcdCharacterizations: [],
    annuityPaymentNontaxable: 0,
    annuityStateBasisReturnByAccount: new Map(),
    namedActions: null,
    retirementActionCash: 0,
    retirementActionEquityCompensation: 0,
    retirementActionProceeds: 0,
    retirementActionTaxableProceeds: 0,
    retirementActionCapitalGainOrLoss: 0,
    namedRothConversionExecuted: 0,
    namedRothConversionNontaxable: 0,
    stateForcedTaxableByAccount: new Map(),
    stateForcedGrossByAccount: new Map(),
    stateQcdEvents: [],
    stateQcdEventFacts: [],
    stateRetirementDistributionFacts: [],
  };
}
