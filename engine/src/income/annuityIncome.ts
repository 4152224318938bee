import type { Account } from '../model/accounts.ts';
import type { Annuity, AnnuityPurchase } from '../model/guaranteedIncome.ts';
import { ageAtYearStart } from '../tax/ageOnDate.ts';
import { inferEarlyDistributionDisqualifier } from '../tax/earlyDistribution.ts';
import type { RetirementDistributionFact } from '../tax/retirementDistributionFacts.ts';
import {
  type AnnuityExclusionState,
  annuityExclusionMultiple,
  exclusionStateBefore,
} from './annuityExclusion.ts';
import { annuityPayoutForm, annuityPayoutFraction } from './annuityPayout.ts';
import {
  fullAnnualPayment,
  type GuaranteedIncomeYear,
  type IncomeLives,
  incomeLives,
  ownersLastYear,
  type Payee,
} from './guaranteedIncomeYear.ts';

/** The state of purchased annuities after earlier years and this year's purchases. */
export interface AnnuityContracts {
  readonly annuityExclusionState: ReadonlyMap<string, AnnuityExclusionState>;
  /** The premiums paid so far. An annuity bought before the projection is missing. */
  readonly annuityInvestmentInContract: ReadonlyMap<string, number>;
}

export interface AnnuityPayment {
  readonly ownerPersonId: string;
  readonly recipientPersonId: string;
  readonly paid: number;
  readonly taxable: number;
  /** The part of the payment that returns what a non-qualified `purchase` cost. */
  readonly nonqualifiedExcludable: number;
  readonly exclusionState: AnnuityExclusionState | null;
  readonly fact: RetirementDistributionFact;
}

/** What an annuity pays in a year, and to whom; null when it pays nothing. */
export function annuityPaymentOfYear(
  account: Annuity,
  household: GuaranteedIncomeYear,
  contracts: AnnuityContracts,
): AnnuityPayment | null {
  const { year } = household;
  if (isNeverBought(account, household)) return null;
  const lives = incomeLives(account, household);
  const { owner, other, startYear } = lives;
  if (year < startYear) return null;
  const paid =
    fullAnnualPayment(account, year - startYear) *
    boughtShare(account, contracts) *
    payoutFraction(account, lives, household);
  const recipient = owner.alive ? owner : other;
  if (recipient === undefined || paid <= 0) return null;

  const exclusion = exclusionOf(account, paid, lives, household, contracts);
  const nonqualifiedExcludable = exclusion?.amount ?? 0;
  const taxable =
    account.purchase === undefined
      ? (paid * account.taxablePct) / 100
      : paid - nonqualifiedExcludable;
  return {
    ownerPersonId: owner.person.id,
    recipientPersonId: recipient.person.id,
    paid,
    taxable,
    nonqualifiedExcludable,
    exclusionState: exclusion?.state ?? null,
    fact: annuityFact(account, { owner, recipient, paid, taxable }, household),
  };
}

/** Whether an annuity is never bought, because its owner dies before the purchase. */
export function isNeverBought(
  account: Annuity,
  household: Pick<GuaranteedIncomeYear, 'people' | 'lifeAgeOf'>,
): boolean {
  const { purchase } = account;
  return purchase !== undefined && purchase.year > ownersLastYear(account, household);
}

function payoutFraction(
  account: Annuity,
  { owner, other, startYear }: IncomeLives,
  { year, anyAlive }: GuaranteedIncomeYear,
): number {
  return annuityPayoutFraction(annuityPayoutForm(account), {
    ownerAlive: owner.alive,
    otherAlive: other?.alive ?? false,
    anyAlive,
    yearsSinceStart: year - startYear,
  });
}

/** Whether a bought annuity will never pay again. One that has yet to begin has not ended. */
export function hasEnded(account: Annuity, household: GuaranteedIncomeYear): boolean {
  return payoutFraction(account, incomeLives(account, household), household) === 0;
}

/**
 * The share of an annuity that the household really bought: less than 1 if the premium was cut
 * short.
 */
function boughtShare(account: Annuity, contracts: AnnuityContracts): number {
  const { purchase } = account;
  if (purchase === undefined || purchase.premium === 0) return 1;
  return investmentIn(account.id, purchase, contracts) / purchase.premium;
}

function investmentIn(
  accountId: string,
  { premium }: AnnuityPurchase,
  { annuityInvestmentInContract }: AnnuityContracts,
): number {
  return annuityInvestmentInContract.get(accountId) ?? premium;
}

/**
 * The part of a payment that is free of tax. Null if the annuity has no `purchase` with taxed
 * money.
 */
function exclusionOf(
  account: Annuity,
  paid: number,
  { owner, other, startYear }: IncomeLives,
  { year, pack }: GuaranteedIncomeYear,
  contracts: AnnuityContracts,
): { readonly amount: number; readonly state: AnnuityExclusionState } | null {
  const { id, purchase } = account;
  if (purchase?.taxQualification !== 'nonQualified') return null;
  const { ratio, remaining } =
    contracts.annuityExclusionState.get(id) ??
    exclusionStateBefore(year, {
      investment: investmentIn(id, purchase, contracts),
      firstYear: startYear,
      expectedReturnMultiple: annuityExclusionMultiple(pack, account, owner.person, other?.person),
      paymentIn: (paidYear) =>
        fullAnnualPayment(account, paidYear - startYear) * boughtShare(account, contracts),
    });
  const amount = Math.min(paid * ratio, remaining);
  return { amount, state: { ratio, remaining: remaining - amount } };
}

interface AnnuityReceipt {
  readonly owner: Payee;
  readonly recipient: Payee;
  readonly paid: number;
  readonly taxable: number;
}

function annuityFact(
  { id, purchase }: Annuity,
  { owner, recipient, paid, taxable }: AnnuityReceipt,
  { year, accounts }: GuaranteedIncomeYear,
): RetirementDistributionFact {
  const isQualified = purchase?.taxQualification === 'qualified';
  const minimumAgeAtDistributionYears = isQualified
    ? ageAtYearStart(recipient.person.dob, year)
    : undefined;
  return {
    accountId: id,
    sourceOwnerPersonId: owner.person.id,
    ownerPersonId: recipient.person.id,
    ...(isQualified ? characterizeQualifiedAnnuityFunding(purchase, accounts) : PRIVATE_ANNUITY),
    grossDistribution: paid,
    federallyIncludedAmount: taxable,
    recipientAgeYears: recipient.ageAttained,
    recipientAgeKnown: true,
    cause: owner.alive ? 'ordinary' : 'death',
    earlyDistributionDisqualifier: inferEarlyDistributionDisqualifier({
      minimumAgeAtDistributionYears,
    }),
    ...(minimumAgeAtDistributionYears !== undefined && { minimumAgeAtDistributionYears }),
  };
}

export type AnnuityFunding = Pick<
  RetirementDistributionFact,
  'sourceKind' | 'accountTaxTreatment' | 'qualifiedPlanType'
>;

const PRIVATE_ANNUITY: AnnuityFunding = { sourceKind: 'ordinaryPrivatePension' };

/**
 * How a state classifies a qualified annuity: like the traditional account that paid for it. If no
 * such account paid for it, like a private annuity.
 */
export function characterizeQualifiedAnnuityFunding(
  { fundingAccountId }: Readonly<Pick<AnnuityPurchase, 'fundingAccountId'>>,
  accounts: readonly Account[],
): AnnuityFunding {
  const funding = accounts.find(({ id }) => id === fundingAccountId);
  if (funding?.type !== 'traditional') return PRIVATE_ANNUITY;
  if (funding.kind === 'ira') {
    return { sourceKind: 'ira', accountTaxTreatment: 'traditional', qualifiedPlanType: 'ira' };
  }
  return {
    sourceKind: 'employerPlan',
    accountTaxTreatment: 'traditional',
    ...(funding.employerPlanType !== undefined && { qualifiedPlanType: funding.employerPlanType }),
  };
}
