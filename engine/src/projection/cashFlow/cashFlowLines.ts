/*
 * Defines the vocabulary of a year's cash flow statement: sources that bring money in, uses that
 * spend it, transfers that move it between two endpoints, and metadata that matters only for tax.
 * Lines refer to people, accounts and other things through `EntityRef`, and to one another through
 * ids built by `cashFlowLineId`. The collectors create their lines with the small helpers at the
 * end, and the reconciliation later relies on the roles, kinds, identities and links set here.
 */
import { encodeCashFlowSegment } from '../annualPass/ledger/cashFlowSegments.ts';
import type { SurplusDestination } from '../annualPass/property/propertyAndInsuranceClose.ts';

export interface CashFlowLines {
  readonly sourceLines: readonly SourceLine[];
  readonly useLines: readonly UseLine[];
  readonly transferLines: readonly TransferLine[];
  /** Amounts that count for the year's taxes but brought no cash of their own. */
  readonly taxCharacterMetadata: readonly MetadataLine[];
}

/**
 * Decides where a source counts. The reconciliation adds up the first three roles and compares
 * them with the funded uses; a `postSolveDeposit` is left out of that sum because it paid for none
 * of them.
 */
export type SourceRole =
  | 'spendableSource'
  | 'portfolioFunding'
  | 'loanProceeds'
  /** Money that came when the year had been paid for, and went straight into savings. */
  | 'postSolveDeposit';

export type SourceKind =
  | 'wages'
  | 'socialSecurity'
  | 'pension'
  | 'annuityPayment'
  | 'tipsLadderCash'
  | 'recurringIncome'
  | 'oneTimeIncome'
  | 'taxableAccountYield'
  | 'taxExemptInterest'
  | 'propertySaleProceeds'
  | 'requiredMinimumDistribution'
  | 'seppDistribution'
  | 'inheritedAccountDistribution'
  | 'retirementActionWithdrawal'
  | 'unassignedCash'
  | 'needBasedPortfolioWithdrawal'
  | 'hecmCoordinatedDraw'
  | 'hecmBackstopDraw'
  | 'legacyPropertySaleDeposit'
  | 'lifeInsuranceDeathBenefit';

export interface SourceLine {
  readonly id: string;
  readonly kind: SourceKind;
  readonly role: SourceRole;
  readonly amountPlanDollars: number;
  readonly identities: readonly EntityRef[];
  /**
   * Absent when there is nothing to report, and not bound to add up to the line's amount: an
   * annuity payment, for instance, states only its return of basis.
   */
  readonly taxCharacter?: readonly TaxCharacterEntry[];
  /**
   * Has to be set when the role is `postSolveDeposit`; without it the reconciliation reports a
   * missing identity.
   */
  readonly postSolveDestination?: SurplusDestination;
}

export type UseKind =
  | 'requiredLifestyle'
  | 'targetLifestyle'
  | 'idealLifestyle'
  | 'excessLifestyle'
  | 'oneTimeGoal'
  | 'debtService'
  | 'propertyCosts'
  | 'healthcare'
  | 'insurancePremium'
  | 'longTermCare'
  | 'settledTax'
  | 'earlyWithdrawalPenalty'
  | 'contribution'
  | 'surplusInvestment';

/**
 * Requested dollars must equal funded plus unfunded dollars, to within a cent. A request of 600
 * that loses 200 to a shortfall is 400 funded and 200 unfunded.
 */
export interface UseLine {
  readonly id: string;
  readonly kind: UseKind;
  readonly penaltyClass?: 'traditionalEarly' | 'hsaNonMedical' | 'rothEarly';
  readonly requestedPlanDollars: number;
  readonly fundedPlanDollars: number;
  readonly unfundedPlanDollars: number;
  readonly identities: readonly EntityRef[];
}

export type TransferKind =
  | 'namedRothConversion'
  | 'aggregateRothConversion'
  | 'qualifiedCharitableDistribution'
  | 'employeeContribution'
  | 'employerMatch'
  | 'annuityPurchase'
  | 'tipsLadderPurchase'
  | 'pensionRollover'
  | 'reinvestedYield'
  | 'surplusInvestment';

/**
 * Debit and credit of one transfer must agree to within a cent, since a transfer moves money
 * without creating or using up any.
 */
export interface TransferLine {
  readonly id: string;
  readonly kind: TransferKind;
  readonly source: CashFlowEndpoint;
  readonly destination: CashFlowEndpoint;
  readonly debitPlanDollars: number;
  readonly creditPlanDollars: number;
  readonly identities: readonly EntityRef[];
  readonly taxCharacter?: readonly TaxCharacterEntry[];
  readonly lineage?: readonly LineageLink[];
}

/** Links a transfer to a related line of the same statement. */
export interface LineageLink {
  readonly lineId: string;
  /**
   * Determines how strictly the link is checked. For `sameDollarLaterStage` the transfer's debit
   * must equal the funded part of the linked use. For `committedCreditBeyondFunding` the debit may
   * exceed it by as much as the unfunded part. For `divertedBeforeHouseholdCash` the linked line
   * only has to exist.
   */
  readonly relationship:
    | 'sameDollarLaterStage'
    /** An account was credited with more than household cash could pay. */
    | 'committedCreditBeyondFunding'
    | 'divertedBeforeHouseholdCash';
}

export interface MetadataLine {
  readonly id: string;
  readonly taxCharacter: TaxCharacterEntry;
  readonly identities: readonly EntityRef[];
  /** Only for a TIPS ladder that paid cash: the id of the line with this cash. */
  readonly relatedLineId?: string;
}

export interface TaxCharacterEntry {
  readonly kind:
    | 'ordinaryIncome'
    | 'qualifiedDividend'
    | 'taxExemptIncome'
    /** Negative for a loss. */
    | 'capitalGain'
    | 'returnOfBasis'
    | 'charitableExclusion'
    | 'tipsPhantomOidIncome'
    | 'foreignExclusionAddback';
  readonly amountPlanDollars: number;
}

/**
 * Each variant has its own name for the id, so narrowing by `entityKind` is needed before the id
 * can be read, and an account id cannot be mistaken for a property's.
 */
export type EntityRef =
  | { readonly entityKind: 'person' | 'requiredDistributionPool'; readonly personId: string }
  | { readonly entityKind: 'account'; readonly accountId: string }
  | { readonly entityKind: 'propertyAccount'; readonly propertyAccountId: string }
  | { readonly entityKind: 'annuityContract'; readonly annuityAccountId: string }
  | { readonly entityKind: 'incomeStream'; readonly incomeStreamId: string }
  | { readonly entityKind: 'goal'; readonly goalId: string }
  | { readonly entityKind: 'insurancePolicy'; readonly policyId: string }
  | { readonly entityKind: 'tipsLadder'; readonly ladderId: string }
  | { readonly entityKind: 'careEvent'; readonly careEventId: string }
  | {
      /**
       * Both ids are needed because one action can have several allocations, each drawing on an
       * account of its own.
       */
      readonly entityKind: 'retirementAction';
      readonly actionId: string;
      readonly allocationId: string;
    };

/**
 * Wider than `EntityRef`, because money can also come from or go to places that a line's
 * `identities` cannot name, such as household cash or an employer.
 */
export type CashFlowEndpoint =
  | EntityRef
  | { readonly entityKind: 'householdCash' | 'employer' | 'unassignedCash' }
  | { readonly entityKind: 'charity'; readonly designationId?: string }
  | { readonly entityKind: 'accountYield'; readonly accountId: string }
  | { readonly entityKind: 'pensionPlan'; readonly pensionAccountId: string };

/** A line's id: its section, its kind, and whom or what it is about. */
export function cashFlowLineId(
  section: 'source' | 'use' | 'transfer' | 'metadata',
  kind: string,
  ...parts: readonly string[]
): string {
  // Only the parts are encoded; section and kind go in unchanged. The same arguments must keep
  // giving the same id, because metadata lines rebuild the id of a source line in order to point
  // to it. An example is `source:requiredMinimumDistribution:ownedIraPool:ann`.
  return [section, kind, ...parts.map(encodeCashFlowSegment)].join(':');
}

export const accountRef = (accountId: string): EntityRef => ({ entityKind: 'account', accountId });

export const personRef = (personId: string): EntityRef => ({ entityKind: 'person', personId });

export const iraPoolRef = (personId: string): EntityRef => ({
  entityKind: 'requiredDistributionPool',
  personId,
});

/** An account with its owner, where it has one. */
export function ownerRefs(accountId: string, ownerPersonId: string | null): EntityRef[] {
  return [accountRef(accountId), ...(ownerPersonId === null ? [] : [personRef(ownerPersonId)])];
}

/** The tax character of a line, without amounts of 0. */
export function taxCharacterOf(
  entries: readonly (readonly [TaxCharacterEntry['kind'], number])[],
): { readonly taxCharacter?: readonly TaxCharacterEntry[] } {
  // Compares with 0 and not by sign, so capital losses stay. NaN stays as well and can then be
  // reported as an invalid amount.
  const taxCharacter = entries
    .filter(([, amount]) => amount !== 0)
    .map(([kind, amountPlanDollars]) => ({ kind, amountPlanDollars }));
  // Returns an object to be spread into a line, so that an empty result leaves the property out
  // instead of setting it to undefined.
  return taxCharacter.length > 0 ? { taxCharacter } : {};
}
