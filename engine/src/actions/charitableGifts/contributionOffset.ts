/** In cents or in plan dollars, as long as all of it is the same. */
export interface ContributionOffset {
  readonly excludableAmount: number;
  readonly offsetApplied: number;
  readonly reductionsAfter: number;
}

/**
 * Takes the IRA contributions that somebody deducted from 70½ on out of what a gift excludes from
 * income. Each of them counts once (IRC § 408(d)(8)(A)).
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

/** More reductions than there were contributions cannot have been taken. */
export function irc408d8APriorReductionsAreProvable(total: number, consumed: number): boolean {
  return consumed <= total;
}
