/**
 * The year's journal of money that moved in or out of pre-tax retirement accounts, or that an
 * inherited Roth account had to distribute. The owners' Forms 8606 are recalculated from it, from
 * their after-tax money at the beginning of the year, and from the balances at its end.
 */

/**
 * The kinds of movements in a year's journal. Nothing records `ownedIraEmployerContribution` or
 * `otherTraditionalTransfer` yet.
 */
export const annualRetirementRuntimeEventKinds = [
  'ownedIraRmd',
  'employerPlanRmd',
  'inheritedIraRmd',
  'automaticSeppDistribution',
  'legacyNeedBasedWithdrawal',
  'legacyRothConversion',
  'legacyQcd',
  'namedQcd',
  'namedRothConversion',
  'ownedIraContribution',
  'ownedIraEmployerContribution',
  'employerPlanEmployeeContribution',
  'employerPlanEmployerMatch',
  'annuityFundingTransfer',
  'annuityContractDistribution',
  'rolloverInflow',
  'otherTraditionalTransfer',
] as const;

export type AnnualRetirementRuntimeEventKind = (typeof annualRetirementRuntimeEventKinds)[number];

/** One movement of money. */
export interface RuntimeOccurrence {
  /** Unique within the year: see `runtimeOccurrenceKey`. */
  readonly producerOccurrenceKey: string;
  readonly kind: AnnualRetirementRuntimeEventKind;
  readonly grossAmountPlanDollars: number;
  readonly ownerPersonId: string | null;
  /**
   * The account that the money left. For a contribution or a rollover, the account that received
   * it. For an annuity's payment, the contract.
   */
  readonly sourceAccountId: string | null;
  /** Always null so far, like the next two members. */
  readonly executionDate: string | null;
  readonly executionSequence: number | null;
  readonly movementAuthorityId: string | null;
}

/**
 * The effect of a movement on an owned IRA, on an annuity contract that an owned IRA paid for, or
 * on the Roth account that received the money.
 */
export type RuntimeApplication =
  | RuntimeDebit
  | RuntimeCredit
  | NamedRothDestinationCredit
  | AggregateRothDestinationCredit
  | AnnuityContractPremiumCredit;

/** Applications are numbered from 1 in the order in which they are recorded. */
interface Numbered {
  readonly mutationOrdinal: number;
}

interface AppliedToSource extends Numbered {
  readonly producerOccurrenceKey: string;
  readonly ownerPersonId: string | null;
  readonly sourceAccountId: string;
  readonly sourceBalanceBeforePlanDollars: number;
  readonly sourceBalanceAfterPlanDollars: number;
}

export interface RuntimeDebit extends AppliedToSource {
  readonly applicationKind: 'debit';
  readonly simulatorPhase:
    | 'annuityPurchaseFunding'
    | 'annuityContractDistribution'
    | 'ownerRmdDistribution'
    | 'automaticSeppDistribution'
    | 'legacyQcdDistribution'
    | 'namedQcdDistribution'
    | 'namedRothConversionDebit'
    | 'legacyRothConversion'
    | 'legacyNeedBasedWithdrawal';
  readonly appliedAmountPlanDollars: number;
}

export interface RuntimeCredit extends AppliedToSource {
  readonly applicationKind: 'credit';
  readonly simulatorPhase: 'pensionLumpSumRollover' | 'employeeContribution';
  /** The place of the credited row among the plan's balance accounts. */
  readonly balanceIndex: number;
  readonly creditedAmountPlanDollars: number;
}

/** A credit for one or more movements together, which therefore has no single source. */
interface AppliedToDestination extends Numbered {
  readonly producerOccurrenceKey: null;
  readonly ownerPersonId: null;
  readonly sourceAccountId: null;
  readonly sourceBalanceBeforePlanDollars: null;
  readonly sourceBalanceAfterPlanDollars: null;
  /**
   * The keys of the movements that the credit is for. `sourceOwnerPersonIds` has their owners in
   * the same order.
   */
  readonly producerOccurrenceKeys: readonly string[];
  readonly sourceOwnerPersonIds: readonly (string | null)[];
  readonly destinationOwnerPersonId: string | null;
  readonly destinationCreditedAmountPlanDollars: number;
}

interface AppliedToRothAccount extends AppliedToDestination {
  readonly destinationRothAccountId: string;
  readonly destinationBalanceBeforePlanDollars: number;
  readonly destinationBalanceAfterPlanDollars: number;
}

export interface NamedRothDestinationCredit extends AppliedToRothAccount {
  readonly applicationKind: 'namedRothDestinationCredit';
  readonly simulatorPhase: 'namedRothConversionDestinationCredit';
  readonly actionId: string;
}

export interface AggregateRothDestinationCredit extends AppliedToRothAccount {
  readonly applicationKind: 'aggregateRothDestinationCredit';
  readonly simulatorPhase: 'legacyRothConversionAggregateDestinationCredit';
}

export interface AnnuityContractPremiumCredit extends AppliedToDestination {
  readonly applicationKind: 'annuityContractPremiumCredit';
  readonly simulatorPhase: 'annuityPurchaseContractCredit';
  readonly destinationAnnuityAccountId: string;
  readonly destinationContractValueBeforePlanDollars: number;
  readonly destinationContractValueAfterPlanDollars: number;
}

export type SimulatorPhase = RuntimeApplication['simulatorPhase'];

/** The part of the run's state that contains the journal. */
export interface RuntimeJournal {
  readonly retirementRuntimeOccurrences: RuntimeOccurrence[];
  readonly retirementRuntimeApplications: RuntimeApplication[];
  readonly scalars: { nextRetirementRuntimeMutationOrdinal: number };
}

/** The key of a movement: its kind and what takes part in it, such as an account. */
export function runtimeOccurrenceKey(
  kind: AnnualRetirementRuntimeEventKind,
  ...producer: readonly (string | number)[]
): string {
  return JSON.stringify([kind, ...producer]);
}

export function recordAnnualRetirementRuntimeOccurrence(
  journal: RuntimeJournal,
  occurrence: RuntimeOccurrence,
): void {
  journal.retirementRuntimeOccurrences.push(occurrence);
}

export function recordAnnualRetirementRuntimeApplication<Application extends RuntimeApplication>(
  journal: RuntimeJournal,
  application: Omit<Application, 'mutationOrdinal'>,
): Application {
  const { scalars } = journal;
  const recorded = {
    ...application,
    mutationOrdinal: scalars.nextRetirementRuntimeMutationOrdinal,
  } as Application;
  scalars.nextRetirementRuntimeMutationOrdinal += 1;
  journal.retirementRuntimeApplications.push(recorded);
  return recorded;
}

/**
 * Records money that left or entered an account. Returns the movement's key, in which `others`
 * follow the account.
 */
export function recordAccountMovement(
  journal: RuntimeJournal,
  kind: AnnualRetirementRuntimeEventKind,
  { id, ownerPersonId }: { readonly id: string; readonly ownerPersonId: string | null },
  grossAmountPlanDollars: number,
  ...others: readonly (string | number)[]
): string {
  const producerOccurrenceKey = runtimeOccurrenceKey(kind, id, ...others);
  recordAnnualRetirementRuntimeOccurrence(journal, {
    producerOccurrenceKey,
    kind,
    grossAmountPlanDollars,
    ownerPersonId,
    sourceAccountId: id,
    executionDate: null,
    executionSequence: null,
    movementAuthorityId: null,
  });
  return producerOccurrenceKey;
}
