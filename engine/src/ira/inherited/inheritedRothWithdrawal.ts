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
  /** The year of the decedent's first Roth contribution, as this account's own record states it. */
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
  /**
   * Null if `ordinaryIncome` is certain. Otherwise the reason why the whole withdrawal counts as
   * income.
   */
  readonly incompleteBecause: string | null;
}

/**
 * Determines how much of a withdrawal from an inherited Roth IRA is income. Records the withdrawal
 * in its pool, if the plan states enough about the pool.
 */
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
