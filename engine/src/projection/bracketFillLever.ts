/**
 * Raises a plan's conversions towards the top of a federal bracket, from `startYear` to `endYear`.
 * Years with conversions from named accounts stay as they are.
 */
export interface AdditionalBracketFill {
  readonly bracketPct: number;
  readonly startYear: number;
  readonly endYear: number;
}

/** Throws if the lever has an impossible bracket rate or an impossible range of years. */
export function checkAdditionalBracketFill(lever: AdditionalBracketFill | undefined): void {
  if (lever === undefined) return;
  const { bracketPct, startYear, endYear } = lever;
  if (!(bracketPct > 0 && bracketPct < 100)) {
    throw new RangeError(
      `additionalBracketFill.bracketPct must be a bracket rate in percent; got ${bracketPct}`,
    );
  }
  if (!Number.isInteger(startYear) || !Number.isInteger(endYear) || endYear < startYear) {
    throw new RangeError(
      `additionalBracketFill needs whole years with endYear at or after startYear; got ${startYear} to ${endYear}`,
    );
  }
}
