/** A fact that may be unknown; a boolean could not say so. */
export type Tristate = 'true' | 'false' | 'unknown';

/** From this age on, no payment is an early distribution: IRC § 72(t)(2)(A)(i). */
export const EARLY_DISTRIBUTION_MIN_AGE_YEARS = 59.5;

/**
 * Whether a payment is an early distribution, for which some states grant no relief. An age below
 * 59½ does not prove it, because the payment may fall under an exception.
 */
export function inferEarlyDistributionDisqualifier({
  explicit,
  ageAtDistributionYears,
  minimumAgeAtDistributionYears,
  military = false,
}: {
  readonly explicit?: Tristate | undefined;
  readonly ageAtDistributionYears?: number | undefined;
  readonly minimumAgeAtDistributionYears?: number | undefined;
  readonly military?: boolean;
}): Tristate {
  if (explicit === 'true') return 'true';
  if (explicit === 'false' || military) return 'false';
  const age = ageAtDistributionYears ?? minimumAgeAtDistributionYears ?? 0;
  return age >= EARLY_DISTRIBUTION_MIN_AGE_YEARS ? 'false' : 'unknown';
}
