import type { YearResult } from '../../projection/yearResult.ts';
import { ANNUAL_VALUES, type AnnualComparisonRow, type AnnualValueKey } from '../annualRows.ts';
import { TaxDocumentMismatchError } from './documentErrors.ts';

export type ComparedSide = 'baseline' | 'proposal';

/** Whether a compared year lies outside one plan's projection. */
export function isYearWithout(side: ComparedSide, { values }: AnnualComparisonRow): boolean {
  return Object.values(values).every((value) => value[side] === null);
}

interface YearBinding {
  /** The caller's name, for error messages. */
  readonly operation: string;
  readonly side: ComparedSide;
  /** Figures that must be equal in a projected year and in its `AnnualComparisonRow`. */
  readonly figures: readonly AnnualValueKey[];
  /** Like `figures`, but checked only if the row has them. */
  readonly figuresIfCompared?: readonly AnnualValueKey[];
}

/**
 * A plan's projected years in the order of the rows. Throws if the years and the rows do not match.
 */
export function boundYears(
  annual: readonly AnnualComparisonRow[],
  years: readonly YearResult[],
  { operation, side, figures, figuresIfCompared = [] }: YearBinding,
): Map<number, YearResult> {
  const refuse = (what: string) => new TaxDocumentMismatchError(`${operation}: ${what}`);
  const given = new Map<number, YearResult>();
  for (const result of years) {
    if (given.has(result.year)) throw refuse(`duplicate ${side} year ${result.year}`);
    given.set(result.year, result);
  }
  const compared = new Set(annual.map(({ year }) => year));
  if (!compared.isSupersetOf(given)) {
    throw refuse(`${side}Years must cover every comparison.annual year exactly once`);
  }
  const bound = new Map<number, YearResult>();
  for (const row of annual) {
    if (isYearWithout(side, row)) continue;
    const { year, values } = row;
    const result = given.get(year);
    if (result === undefined) throw refuse(`${side}Years missing comparison year ${year}`);
    const inCommon = [...figures, ...figuresIfCompared.filter((key) => values[key][side] !== null)];
    const differing = inCommon.find((key) => ANNUAL_VALUES[key](result) !== values[key][side]);
    if (differing !== undefined) {
      throw refuse(`${side} year ${year} ${differing} does not match comparison`);
    }
    bound.set(year, result);
  }
  return bound;
}
