import type { RothAccount } from '../../model/balanceAccounts.ts';
import { inheritedRothFactsToOwnerRothBasis } from '../../tax/inheritedRothLayers.ts';
import { joinRothPools, NO_ROTH_IRAS } from '../basis/joinRothPools.ts';
import type { RothBasisState } from '../basis/rothOrdering.ts';
import { type InheritedRothPools, inheritedRothPoolKey } from './inheritedRothPoolState.ts';
import { inheritedRothSource } from './inheritedRothWithdrawal.ts';

export interface RothHandoff {
  readonly pool: RothBasisState;
  /** The contributions that the inherited Roth IRA adds, if they are only assumed. Otherwise 0. */
  readonly assumedContributions: number;
}

/**
 * Adds an inherited Roth IRA to the Roth IRAs of the spouse who makes it their own. The decedent's
 * contributions and conversions move out of the inherited pool. If the plan does not state enough
 * about that pool, the whole balance counts as contributions.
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
  // Empties the inherited pool. Otherwise the decedent's other Roth IRAs, which share it, would
  // bring the same money again.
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
 * The first year of the five-year period that the inherited Roth IRA brings along. If that year is
 * unknown, the spouse's own period stays as it is, but one that has not begun is no longer tracked.
 * Otherwise the next contribution would start it for money that is older.
 */
function fiveYearPeriodOf(
  firstYear: unknown,
  own: Readonly<RothBasisState>,
): Pick<RothBasisState, 'fiveYearPeriodStartYear'> {
  if (typeof firstYear === 'number') return { fiveYearPeriodStartYear: firstYear };
  return own.fiveYearPeriodStartYear === null ? {} : { fiveYearPeriodStartYear: null };
}
