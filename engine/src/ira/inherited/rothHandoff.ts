import type { RothAccount } from '../../model/balanceAccounts.ts';
import { inheritedRothFactsToOwnerRothBasis } from '../../tax/inheritedRothLayers.ts';
import { rothFiveYearPeriodAfterTreatAsOwn } from '../basis/rothFiveYearPeriod.ts';
import type { RothBasisState } from '../basis/rothOrdering.ts';
import { type InheritedRothPools, inheritedRothPoolKey } from './inheritedRothPoolState.ts';
import { inheritedRothSource } from './inheritedRothWithdrawal.ts';

export interface RothHandoff {
  readonly pool: RothBasisState;
  /** What of its contributions nobody has stated. */
  readonly assumedContributions: number;
}

/**
 * Joins an inherited Roth IRA to the Roth IRAs of the spouse who makes it their own. What the owner had
 * paid in leaves the inherited pool; where it is not known, all of the balance is taken to be.
 */
export function joinOwnersRothPool(
  own: RothBasisState = {
    contributionBasis: 0,
    conversionLayers: [],
    fiveYearPeriodStartYear: null,
  },
  inheritedPools: InheritedRothPools,
  account: RothAccount,
  balance: number,
  primaryPersonId: string,
): RothHandoff {
  const { beneficiaryPersonId, decedentId, firstContributionYear } = inheritedRothSource(
    account,
    primaryPersonId,
  );
  const key = inheritedRothPoolKey(beneficiaryPersonId, decedentId ?? '');
  const facts = inheritedPools.get(key);
  const handoff = facts && inheritedRothFactsToOwnerRothBasis(facts);
  const isKnown = handoff !== undefined && !('reason' in handoff);
  if (isKnown) inheritedPools.delete(key);
  const taken = isKnown ? handoff : { contributionBasis: balance, conversionLayers: [] };
  const firstYear = facts?.decedentFirstRothContributionTaxYear ?? firstContributionYear;
  const start =
    typeof firstYear === 'number'
      ? rothFiveYearPeriodAfterTreatAsOwn(own.fiveYearPeriodStartYear, firstYear)
      : own.fiveYearPeriodStartYear;
  return {
    pool: {
      contributionBasis: own.contributionBasis + taken.contributionBasis,
      conversionLayers: [...own.conversionLayers, ...taken.conversionLayers].toSorted(
        (a, b) => a.year - b.year,
      ),
      ...(start !== undefined && { fiveYearPeriodStartYear: start }),
    },
    assumedContributions: isKnown ? 0 : balance,
  };
}
