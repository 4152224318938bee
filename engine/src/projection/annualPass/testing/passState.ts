/*
 * Gives tests a complete pass state from empty collections and copied opening figures, so that a
 * test names only the members that matter to it.
 */
import { OPENING_SCALARS, type PassState } from '../passState.ts';
import { NO_EXPENSES } from '../yearExpenses.ts';

/** The state of a household that has nothing, except for the given members. */
export function passState(members: Partial<PassState> = {}): PassState {
  // Each call makes its own collections and copies, so a test may change them without affecting
  // another's. `members` comes last and replaces whole members: a given `scalars` is not merged
  // with the opening ones.
  return {
    balances: [],
    allocationTrack: [],
    propertyValues: new Map(),
    hecmStates: new Map(),
    insuranceCashValues: new Map(),
    iraBasisByOwner: new Map(),
    iraProRata: new Map(),
    rothBasis: new Map(),
    rothAssumedContributionRemaining: new Map(),
    rothCounterfactualFreeCoverConsumed: new Map(),
    inheritedRothPools: new Map(),
    seppAmortAmount: new Map(),
    deferredFirstRmdByApplicablePlan: new Map(),
    namedQcdOffsetConsumedByDonor: new Map(),
    namedQcdOffsetHistoryUnprovable: new Set(),
    magiHistory: new Map(),
    warnings: new Set(),
    expenses: { ...NO_EXPENSES },
    retirementRuntimeOccurrences: [],
    retirementRuntimeApplications: [],
    scalars: { ...OPENING_SCALARS },
    ...members,
  };
}
