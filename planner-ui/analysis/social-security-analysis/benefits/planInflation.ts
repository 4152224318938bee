import type { InflationPath } from '#engine/params/indexing.ts';
import { inflationFactor, planDollarBasis } from '#engine/projection/dollarBasis.ts';

/** Returns how prices grow from the plan's first year on. */
export function planInflationFactorFrom(
  inflationPct: number,
  startYear: number,
  endYear: number,
): InflationPath {
  const basis = planDollarBasis(inflationPct, startYear, Math.max(startYear, endYear));
  return (fromYear, toYear) => {
    if (fromYear !== startYear) {
      throw new RangeError(
        `The plan's inflation factor is read from its start year ${startYear}; got ${fromYear}`,
      );
    }
    return inflationFactor(basis, toYear);
  };
}
