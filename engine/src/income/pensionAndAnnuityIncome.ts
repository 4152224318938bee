/*
 * Adds up what the household's pensions and annuities pay in one year, and how much of it counts
 * as ordinary income. One pass over the accounts asks the pension or annuity code for each payment
 * and adds it to running totals that start from the caller's opening figures. The same pass
 * gathers a row for each account that paid, the distribution facts, and the payments of annuities
 * bought in an owned IRA. Changes to an annuity's exclusion state are returned in its row, not
 * applied here.
 */
import type { Annuity, Pension } from '../model/guaranteedIncome.ts';
import type { PensionSourceKind } from '../model/pensionStateEligibility.ts';
import { isPublicPensionSourceKind } from '../tax/pensionSourceKinds.ts';
import type {
  CharacterizedPensionPayment,
  RetirementDistributionFact,
} from '../tax/retirementDistributionFacts.ts';
import {
  type AnnuityContractDistribution,
  annuityContractDistribution,
} from './annuityContractDistribution.ts';
import type { AnnuityExclusionState } from './annuityExclusion.ts';
import {
  type AnnuityContracts,
  type AnnuityPayment,
  annuityPaymentOfYear,
} from './annuityIncome.ts';
import type { GuaranteedIncomeYear } from './guaranteedIncomeYear.ts';
import { pensionPaymentOfYear } from './pensionIncome.ts';

export interface PensionAndAnnuityInput extends GuaranteedIncomeYear, AnnuityContracts {
  /** The year's income so far, to which pensions and annuities are added. */
  readonly opening: GuaranteedIncomeTotals;
  /** What the contract of each annuity bought in an owned IRA still holds. */
  readonly annuityContractValue: ReadonlyMap<string, number>;
  /** For each annuity bought in an owned IRA, the owner of that IRA. */
  readonly annuityContractPoolOwner: ReadonlyMap<string, string>;
  /**
   * When false, the `record` of each row is null, but the totals, the facts and the state changes
   * stay the same.
   */
  readonly recordCashFlow: boolean;
}

/**
 * These totals overlap, so they must not be summed. A taxable amount is added to `ordinaryIncome`,
 * and again to either `privateRetirementOrdinary` or `publicPensionOrdinary`.
 */
interface GuaranteedIncomeTotals {
  readonly annuityIncome: number;
  readonly pensionIncome: number;
  readonly ordinaryIncome: number;
  readonly privateRetirementOrdinary: number;
  readonly publicPensionOrdinary: number;
}

export interface PensionAndAnnuityIncome extends GuaranteedIncomeTotals {
  readonly qualifiedAnnuityPayments: readonly QualifiedAnnuityPayment[];
  /** One for each account that paid, in the plan's order. */
  readonly rows: readonly GuaranteedIncomeRow[];
  readonly characterizedRetirementDistributions: readonly CharacterizedPensionPayment[];
  /** The facts about pensions come first. */
  readonly stateRetirementDistributionFacts: readonly RetirementDistributionFact[];
}

export interface QualifiedAnnuityPayment {
  readonly annuityAccountId: string;
  readonly payment: number;
  readonly fundingOwnerPersonId: string;
}

type GuaranteedIncomeRow = PensionRow | AnnuityRow;

export interface PensionRow {
  readonly kind: 'pension';
  readonly accountId: string;
  /** Null in a year whose cash flow is not recorded. */
  readonly record: {
    readonly accountId: string;
    readonly payeePersonId: string;
    readonly amount: number;
    readonly source: PensionSourceKind;
  } | null;
}

export interface AnnuityRow {
  readonly kind: 'annuity';
  readonly accountId: string;
  readonly record: {
    readonly accountId: string;
    readonly recipientPersonId: string;
    readonly paid: number;
    readonly nonqualifiedExcludable: number;
    readonly qualifiedIraFunded: boolean;
    readonly fundingOwnerPersonId: string | null;
  } | null;
  /**
   * Null when the payment carries no exclusion state. It does not depend on whether cash flow is
   * recorded.
   */
  readonly exclusionStateWrite: {
    readonly accountId: string;
    readonly value: AnnuityExclusionState;
  } | null;
  /**
   * Null unless an owned IRA paid for the annuity and the value of its contract is known.
   */
  readonly contractDistribution: AnnuityContractDistribution | null;
}

/** What the household's pensions and annuities pay in a year, and what of it is taxed. */
export function annualPensionAndAnnuityIncome(
  input: PensionAndAnnuityInput,
): PensionAndAnnuityIncome {
  // A copy, so that the additions below leave the caller's `opening` unchanged.
  const totals = { ...input.opening };
  const rows: GuaranteedIncomeRow[] = [];
  const characterized: CharacterizedPensionPayment[] = [];
  const annuityFacts: RetirementDistributionFact[] = [];
  const qualifiedAnnuityPayments: QualifiedAnnuityPayment[] = [];

  for (const account of input.accounts) {
    if (account.type === 'pension') {
      const payment = pensionPaymentOfYear(account, input);
      if (payment === null) continue;
      const amount = payment.federallyIncludedAmount;
      totals.pensionIncome += amount;
      totals.ordinaryIncome += amount;
      // A public pension of 30,000 raises `pensionIncome`, `ordinaryIncome` and
      // `publicPensionOrdinary` by 30,000 each, and leaves the private total alone.
      if (isPublicPensionSourceKind(account.source)) totals.publicPensionOrdinary += amount;
      else totals.privateRetirementOrdinary += amount;
      characterized.push(payment);
      rows.push(pensionRow(account, payment, input));
    } else if (account.type === 'annuity') {
      const payment = annuityPaymentOfYear(account, input, input);
      if (payment === null) continue;
      // The whole payment is annuity income, but only its taxable part goes to the other totals.
      // If 12,000 is paid and 7,000 is taxable, `annuityIncome` rises by 12,000, and
      // `ordinaryIncome` and `privateRetirementOrdinary` by 7,000 each.
      totals.annuityIncome += payment.paid;
      totals.ordinaryIncome += payment.taxable;
      totals.privateRetirementOrdinary += payment.taxable;
      annuityFacts.push(payment.fact);
      const fundingOwnerPersonId = fundingPoolOwner(account, input);
      // An annuity bought with other money is left out of this list, though it still gets a row.
      // The amount listed is the full payment, not its taxable part.
      if (fundingOwnerPersonId !== null) {
        qualifiedAnnuityPayments.push({
          annuityAccountId: account.id,
          payment: payment.paid,
          fundingOwnerPersonId,
        });
      }
      rows.push(annuityRow(account, payment, fundingOwnerPersonId, input));
    }
  }

  return {
    ...totals,
    qualifiedAnnuityPayments,
    rows,
    characterizedRetirementDistributions: characterized,
    stateRetirementDistributionFacts: [...characterized.map(({ fact }) => fact), ...annuityFacts],
  };
}

function pensionRow(
  { id: accountId }: Pension,
  { ownerPersonId, federallyIncludedAmount, source }: CharacterizedPensionPayment,
  { recordCashFlow }: PensionAndAnnuityInput,
): PensionRow {
  const record = {
    accountId,
    payeePersonId: ownerPersonId,
    amount: federallyIncludedAmount,
    source,
  };
  return { kind: 'pension', accountId, record: recordCashFlow ? record : null };
}

function annuityRow(
  { id: accountId }: Annuity,
  {
    ownerPersonId,
    recipientPersonId,
    paid,
    nonqualifiedExcludable,
    exclusionState,
  }: AnnuityPayment,
  fundingOwnerPersonId: string | null,
  { annuityContractValue, recordCashFlow }: PensionAndAnnuityInput,
): AnnuityRow {
  const record = {
    accountId,
    recipientPersonId,
    paid,
    nonqualifiedExcludable,
    qualifiedIraFunded: fundingOwnerPersonId !== null,
    fundingOwnerPersonId,
  };
  // Undefined differs from 0 here: a contract worth 0 is still passed to
  // `annuityContractDistribution`, while a missing entry gives null.
  const contractValue = annuityContractValue.get(accountId);
  return {
    kind: 'annuity',
    accountId,
    record: recordCashFlow ? record : null,
    exclusionStateWrite: exclusionState && { accountId, value: exclusionState },
    contractDistribution:
      fundingOwnerPersonId === null || contractValue === undefined
        ? null
        : annuityContractDistribution(
            { accountId, ownerPersonId, poolOwnerPersonId: fundingOwnerPersonId, contractValue },
            paid,
          ),
  };
}

/** The owner of the IRA that paid for an annuity. Null if no owned IRA did. */
function fundingPoolOwner(
  { id, purchase }: Annuity,
  { annuityContractPoolOwner }: PensionAndAnnuityInput,
): string | null {
  // Two conditions must hold: the purchase is marked as qualified, and the map has an entry.
  // Without a purchase the result is null, even if the map names an owner.
  if (purchase?.taxQualification !== 'qualified') return null;
  return annuityContractPoolOwner.get(id) ?? null;
}
