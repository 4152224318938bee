/** A year's income tax, with the issues that make it uncertain. */
export interface TaxComputation {
  /**
   * In dollars of the year. If `status` is `incomplete`, the best figure that the known facts
   * allow.
   */
  readonly amount: number;
  /** Incomplete: the figure rests on missing or approximate facts, which `issues` name. */
  readonly status: 'complete' | 'incomplete';
  readonly issues: readonly TaxIssue[];
  readonly hsaBasisPools?: readonly StateBasisPool[];
  readonly njIraBasisPools?: readonly StateBasisPool[];
  readonly pensionBasisPools?: readonly StateBasisPool[];
}

export interface TaxIssue {
  readonly code: string;
  readonly message: string;
  readonly state?: string | undefined;
  readonly year?: number;
  readonly missingFacts?: readonly string[];
}

/** What a state has taxed already and will not tax again, before and after a year. */
export interface StateBasisPool {
  readonly state: string;
  /** Absent for New Jersey's IRA pools, each of which covers all IRAs of an owner. */
  readonly accountId?: string;
  readonly ownerPersonId: string;
  /** Only for pension pools: the kind that the state's `pensionBasis` names. */
  readonly kind?: 'pension' | 'eligiblePlan' | 'otherState401a';
  /** An incomplete pool has none of the amounts below. */
  readonly status: 'complete' | 'incomplete';
  readonly openingBasis?: number;
  /** Only for HSA pools. */
  readonly basisAdded?: number;
  readonly basisConsumed?: number;
  readonly closingBasis?: number;
}
