import type { RothAccount } from '../../model/balanceAccounts.ts';
import { inheritedRothFactsToOwnerRothBasis } from '../../tax/inheritedRothLayers.ts';
import { joinRothPools, NO_ROTH_IRAS } from '../basis/joinRothPools.ts';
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
  own: Readonly<RothBasisState> = NO_ROTH_IRAS,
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
  // The decedent's other IRAs, which may stay behind or follow, do not bring the same money again.
  if (facts && isKnown) {
    inheritedPools.set(key, {
      ...facts,
      remainingRegularContributionBasis: 0,
      conversionLayers: [],
    });
  }
  const taken = isKnown ? handoff : { contributionBasis: balance, conversionLayers: [] };
  const firstYear = facts?.decedentFirstRothContributionTaxYear ?? firstContributionYear;
  return {
    pool: joinRothPools(own, { ...taken, ...fiveYearPeriodOf(firstYear, own) }),
    assumedContributions: isKnown ? 0 : balance,
  };
}

/**
 * An unknown first year leaves the spouse's own period as it is. If that has not begun, the period
 * is no longer tracked: the next contribution would otherwise start it for money that is older.
 */
function fiveYearPeriodOf(
  firstYear: unknown,
  own: Readonly<RothBasisState>,
): Pick<RothBasisState, 'fiveYearPeriodStartYear'> {
  if (typeof firstYear === 'number') return { fiveYearPeriodStartYear: firstYear };
  return own.fiveYearPeriodStartYear === null ? {} : { fiveYearPeriodStartYear: null };
}
