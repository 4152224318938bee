/** Amounts are either all in cents or all in plan dollars. */
export interface ContributionOffset {
  readonly excludableAmount: number;
  readonly offsetApplied: number;
  readonly reductionsAfter: number;
}

/**
 * Reduces the part of a gift that is excluded from income. It is reduced by the IRA contributions
 * that the donor deducted from 70½ on, each of which counts only once (IRC § 408(d)(8)(A)).
 */
export function applyIrc408d8AContributionOffset({
  candidateExclusion,
  deductibleSection219Total,
  reductionsAlreadyTaken,
}: {
  readonly candidateExclusion: number;
  readonly deductibleSection219Total: number;
  readonly reductionsAlreadyTaken: number;
}): ContributionOffset {
  const candidate = Math.max(0, candidateExclusion);
  const taken = Math.max(0, reductionsAlreadyTaken);
  const offsetApplied = Math.min(candidate, Math.max(0, deductibleSection219Total - taken));
  return {
    excludableAmount: candidate - offsetApplied,
    offsetApplied,
    reductionsAfter: taken + offsetApplied,
  };
}

/** Whether the recorded reductions are possible: they cannot exceed the contributions. */
export function irc408d8APriorReductionsAreProvable(total: number, consumed: number): boolean {
  return consumed <= total;
}
