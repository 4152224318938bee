import type { ProjectionResult } from './simulate/simulatePlan.ts';

/**
 * Converts between today's dollars, which are those of `startYear`, and the nominal dollars of each
 * year.
 */
export interface DollarBasis {
  readonly startYear: number;
  readonly endYear: number;
  /** One for each year: nominal dollars are today's times the factor. */
  readonly factors: readonly number[];
}

export type DollarMode = 'today' | 'nominal';

export function projectionDollarBasis({
  startYear,
  endYear,
  years,
}: Pick<ProjectionResult, 'startYear' | 'endYear' | 'years'>): DollarBasis {
  return { startYear, endYear, factors: years.map(({ inflationScale }) => inflationScale) };
}

/** The basis for calculations without a projection, with the same inflation in every year. */
export function planDollarBasis(
  inflationPct: number,
  startYear: number,
  endYear: number,
): DollarBasis {
  if (!Number.isInteger(startYear) || !Number.isInteger(endYear) || endYear < startYear) {
    throw new RangeError(
      `A dollar basis needs whole start and end years with endYear >= startYear; got ${startYear} to ${endYear}`,
    );
  }
  if (!(inflationPct > -100 && inflationPct < Number.POSITIVE_INFINITY)) {
    throw new RangeError(`Inflation must be a finite percent above -100; got ${inflationPct}`);
  }
  const factors = [1];
  for (let year = startYear; year < endYear; year += 1) {
    factors.push((factors.at(-1) ?? 1) * (1 + inflationPct / 100));
  }
  return { startYear, endYear, factors };
}

export function inflationFactor(
  { startYear, endYear, factors }: DollarBasis,
  year: number,
): number {
  const factor = factors[year - startYear];
  if (factor === undefined) {
    throw new RangeError(
      `Year ${year} is outside the projection's years ${startYear} to ${endYear}; no inflation factor is extrapolated`,
    );
  }
  return factor;
}

export const toTodayDollars = (basis: DollarBasis, year: number, nominal: number): number =>
  nominal / inflationFactor(basis, year);

export const toNominalDollars = (basis: DollarBasis, year: number, today: number): number =>
  today * inflationFactor(basis, year);

/**
 * Converts a nominal amount for display. Throws for a year outside the basis even if nothing has to
 * be converted, so that the mistake shows in both modes.
 */
export function nominalForDisplay(
  basis: DollarBasis,
  mode: DollarMode,
  year: number,
  nominal: number,
): number {
  const today = toTodayDollars(basis, year, nominal);
  return mode === 'today' ? today : nominal;
}

export function todayForDisplay(
  basis: DollarBasis,
  mode: DollarMode,
  year: number,
  today: number,
): number {
  const nominal = toNominalDollars(basis, year, today);
  return mode === 'nominal' ? nominal : today;
}
