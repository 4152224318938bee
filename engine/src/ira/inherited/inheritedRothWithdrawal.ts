import type { RothAccount } from '../../model/balanceAccounts.ts';
import {
  applyInheritedRothDistributionToPool,
  type InheritedRothPools,
  inheritedRothPoolKey,
  isQualifiedByFirstContribution,
} from './inheritedRothPoolState.ts';

export interface InheritedRothWithdrawal {
  readonly beneficiaryPersonId: string;
  readonly decedentId: string | null;
  /** Of the decedent's Roth IRAs, as the account's own record states it. */
  readonly firstContributionYear: number | undefined;
  readonly evidenceAsOfDate: string | undefined;
}

export function inheritedRothSource(
  { ownerPersonId, inherited }: RothAccount,
  primaryPersonId: string,
): InheritedRothWithdrawal {
  const beneficiary = inherited?.beneficiary;
  return {
    beneficiaryPersonId: ownerPersonId ?? primaryPersonId,
    decedentId: inherited?.decedentId ?? null,
    firstContributionYear: beneficiary?.roth5YearStartYear,
    evidenceAsOfDate: beneficiary?.provenance.asOf,
  };
}

export interface InheritedRothIncome {
  readonly ordinaryIncome: number;
  /** Null: the answer is certain. Otherwise all of it counts as income. */
  readonly incompleteBecause: string | null;
}

/** What of a withdrawal from an inherited Roth IRA is income. The money leaves the pool it came from. */
export function inheritedRothIncome(
  pools: InheritedRothPools,
  source: InheritedRothWithdrawal,
  distributionCalendarYear: number,
  distributionAmount: number,
): InheritedRothIncome {
  const { beneficiaryPersonId, decedentId, firstContributionYear, evidenceAsOfDate } = source;
  const hasPool =
    decedentId !== null && pools.has(inheritedRothPoolKey(beneficiaryPersonId, decedentId));
  const isQualified =
    !hasPool &&
    isQualifiedByFirstContribution(
      firstContributionYear,
      evidenceAsOfDate,
      distributionCalendarYear,
      distributionAmount,
    );
  if (isQualified) return { ordinaryIncome: 0, incompleteBecause: null };
  if (decedentId === null) {
    return {
      ordinaryIncome: distributionAmount,
      incompleteBecause: 'missing-inherited-roth-decedent-identity',
    };
  }
  const character = applyInheritedRothDistributionToPool(pools, {
    beneficiaryPersonId,
    decedentId,
    distributionCalendarYear,
    distributionAmount,
  });
  return character.status === 'characterized'
    ? { ordinaryIncome: character.ordinaryIncome, incompleteBecause: null }
    : {
        ordinaryIncome: distributionAmount,
        incompleteBecause: `inherited-roth-${character.reason}`,
      };
}
