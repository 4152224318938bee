import type {
  BalanceAccount,
  RothAccount,
  TraditionalAccount,
} from '../../model/balanceAccounts.ts';
import { isCivilIsoDate } from '../../params/civilDates.ts';

/** What a spouse took as a beneficiary in the year in which an inherited IRA becomes their own. */
export interface QualifyingDistributions {
  readonly amount: number;
  readonly evidence:
    | 'completed-current-year-beneficiary-history'
    | 'section402c2j4-actual-pre-election-distribution'
    | 'none';
}

export interface PooledQualifyingDistributions extends QualifyingDistributions {
  /**
   * Whether the spouse inherited other IRAs of this type from the same owner. Such IRAs are a pool,
   * whose distributions count together.
   */
  readonly pooled: boolean;
  /** Distributions that are known only as one amount for the whole pool. They count once for it. */
  readonly poolShared: number;
}

type InheritedIra = TraditionalAccount | RothAccount;

export interface ElectionYearAccount {
  readonly account: InheritedIra;
  readonly accounts: readonly BalanceAccount[];
  readonly taxYear: number;
  readonly primaryPersonId: string;
}

const NONE: QualifyingDistributions = { amount: 0, evidence: 'none' };

export function acceptedElectionYearQualifyingDistributions(
  account: InheritedIra,
  taxYear: number,
): QualifyingDistributions {
  if (account.inherited?.beneficiary === undefined) return NONE;
  const history = acceptedCurrentYearHistory(account, taxYear);
  if (history.rows > 0) {
    return {
      amount: history.amount,
      evidence: 'completed-current-year-beneficiary-history',
    };
  }
  return ofWorksheet(section402c2j4PreElectionActual(account, taxYear));
}

const ofWorksheet = (amount: number): QualifyingDistributions =>
  amount > 0 ? { amount, evidence: 'section402c2j4-actual-pre-election-distribution' } : NONE;

/**
 * The year's distributions as a beneficiary, from rows that the household recorded no earlier than
 * the year's deadline.
 */
export function acceptedCurrentYearHistory(
  { inherited }: InheritedIra,
  taxYear: number,
): { readonly rows: number; readonly amount: number } {
  const accepted = (inherited?.annualDistributionHistory ?? []).filter((row) => {
    const { observedAsOfDate: observed, legalDistributionDeadline: deadline, provenance } = row;
    return (
      row.taxYear === taxYear &&
      observed !== undefined &&
      deadline !== undefined &&
      [observed, deadline, provenance.asOf].every(isCivilIsoDate) &&
      observed >= deadline &&
      provenance.asOf >= observed &&
      provenance.source.trim() !== ''
    );
  });
  return {
    rows: accepted.length,
    amount: accepted.reduce((sum, { distributedAmount }) => sum + distributedAmount, 0),
  };
}

/**
 * The year's distributions before the election, from the worksheet of Treas. Reg. §
 * 1.402(c)-2(j)(4). Returns 0 unless the worksheet names its source and is no older than the
 * election.
 */
export function section402c2j4PreElectionActual(
  { inherited }: InheritedIra,
  taxYear: number,
): number {
  const facts = inherited?.beneficiary?.spousalElectionFacts;
  const worksheet = facts?.section402c2j4Inputs;
  if (worksheet?.distributionYear !== taxYear) return 0;
  const { provenance, actualPreElectionDistributionsCurrentYear } = worksheet;
  const electedOn = facts?.affirmativeElectionDate ?? '';
  const isKnown =
    isCivilIsoDate(provenance.asOf) &&
    provenance.source.trim() !== '' &&
    provenance.asOf >= electedOn;
  return isKnown ? actualPreElectionDistributionsCurrentYear : 0;
}

/**
 * Treas. Reg. § 1.408-8(e): the other IRAs of one type that one person inherited from one owner.
 */
export function sameDecedentIraPoolMates({
  account,
  accounts,
  primaryPersonId,
}: Omit<ElectionYearAccount, 'taxYear'>): InheritedIra[] {
  const decedentId = account.inherited?.decedentId;
  if (account.kind !== 'ira' || decedentId === undefined) return [];
  const payeeOf = ({ ownerPersonId }: BalanceAccount) => ownerPersonId ?? primaryPersonId;
  return accounts.filter(
    (other): other is InheritedIra =>
      other.id !== account.id &&
      other.type === account.type &&
      other.kind === 'ira' &&
      other.inherited?.decedentId === decedentId &&
      payeeOf(other) === payeeOf(account),
  );
}

export function electionYearQualifyingDistributionsInPool(
  input: ElectionYearAccount,
): PooledQualifyingDistributions {
  const { account, taxYear } = input;
  const mates = sameDecedentIraPoolMates(input);
  if (mates.length === 0) {
    const own = acceptedElectionYearQualifyingDistributions(account, taxYear);
    return { ...own, pooled: false, poolShared: 0 };
  }
  if (account.inherited?.beneficiary === undefined) return { ...NONE, pooled: true, poolShared: 0 };
  // If the household recorded this year's distributions of any account in the pool, the worksheet
  // does not count.
  const pool = [account, ...mates];
  if (pool.some((member) => acceptedCurrentYearHistory(member, taxYear).rows > 0)) {
    return {
      amount: acceptedCurrentYearHistory(account, taxYear).amount,
      evidence: 'completed-current-year-beneficiary-history',
      pooled: true,
      poolShared: 0,
    };
  }
  const { amount: poolShared, evidence } = ofWorksheet(
    section402c2j4PreElectionActual(account, taxYear),
  );
  return { amount: 0, evidence, pooled: true, poolShared };
}

/**
 * The balance from which the owner's required distribution of the year is calculated: the one that
 * the plan states, if the account is not pooled. Otherwise the opening balance, with the account's
 * own earlier distributions of the year added back.
 */
export function electionYearOwnerRmdReferenceBalance(
  { account }: ElectionYearAccount,
  { amount, pooled }: PooledQualifyingDistributions,
  startOfYearBalance: number,
): number {
  const inputs = account.inherited?.beneficiary?.spousalElectionFacts?.section402c2j4Inputs;
  const stated = inputs?.currentYearRmdReferenceBalance;
  if (!pooled && typeof stated === 'number' && stated > 0) return stated;
  return Math.max(0, startOfYearBalance) + amount;
}
