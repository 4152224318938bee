import { boundsInSchema, type FieldBounds } from './schemaBounds.ts';

export interface RangeCheck {
  readonly side: 'low' | 'high' | null;
  readonly message: string | null;
}

/**
 * The limits that the plan's schema sets for the number at a path, as percentages if the field
 * shows a percentage. Null if there are none.
 */
export function boundsForPath(path: string | undefined): FieldBounds | null {
  if (!path) return null;
  const bounds = schemaBounds.getOrInsertComputed(boundsKey(path), boundsInSchema);
  const scale = displayScaleFor(path);
  return scale === 1 ? bounds : mapBounds(bounds, (limit) => limit * scale);
}

const schemaBounds = new Map<string, FieldBounds | null>();

/** The path with "N" for every position and year in it. */
export function boundsKey(path: string): string {
  return path
    .split('.')
    .map((segment) => (/^[0-9]+$/.test(segment) ? 'N' : segment))
    .join('.');
}

/** Checks a number against its limits. The messages use the same words as `adviceOf`. */
export function checkRange(value: number, bounds: FieldBounds | null): RangeCheck {
  const { min, exclusiveMin, max, exclusiveMax } = bounds ?? {};
  if (min !== undefined && value < min) {
    return { side: 'low', message: `Must be at least ${min}` };
  }
  if (exclusiveMin !== undefined && value <= exclusiveMin) {
    return { side: 'low', message: `Must be more than ${exclusiveMin}` };
  }
  if (max !== undefined && value > max) {
    return { side: 'high', message: `Must be at most ${max}` };
  }
  if (exclusiveMax !== undefined && value >= exclusiveMax) {
    return { side: 'high', message: `Must be less than ${exclusiveMax}` };
  }
  return { side: null, message: null };
}

/** Says why a field shows its old value again after an entry that was out of its bounds. */
export function notKeptNote(
  entry: string,
  side: RangeCheck['side'],
  bounds: FieldBounds | null,
): string {
  const { min, exclusiveMin, max, exclusiveMax } = bounds ?? {};
  if (side === 'low') {
    if (min !== undefined) return `Not kept: ${entry} is below the lowest allowed, ${min}`;
    if (exclusiveMin !== undefined) return `Not kept: ${entry} must be more than ${exclusiveMin}`;
    return `Not kept: ${entry} is below the lowest allowed`;
  }
  if (max !== undefined) return `Not kept: ${entry} is above the highest allowed, ${max}`;
  if (exclusiveMax !== undefined) return `Not kept: ${entry} must be less than ${exclusiveMax}`;
  return `Not kept: ${entry} is above the highest allowed`;
}

/**
 * Adds an offset to the limits, for a field that shows its value with one, such as an age as a
 * calendar year.
 */
export function shiftBounds(bounds: FieldBounds | null, offset: number): FieldBounds | null {
  return offset === 0 ? bounds : mapBounds(bounds, (limit) => limit + offset);
}

// The `min` and `max` of an input are inclusive, so exclusive limits cannot be passed to it.
export const nativeMin = (bounds: FieldBounds | null): number | undefined => bounds?.min;
export const nativeMax = (bounds: FieldBounds | null): number | undefined => bounds?.max;

function mapBounds(
  bounds: FieldBounds | null,
  change: (limit: number) => number,
): FieldBounds | null {
  return (
    bounds &&
    Object.fromEntries(Object.entries(bounds).map(([side, limit]) => [side, change(limit)]))
  );
}

/** The factor by which a field multiplies the stored number for display. */
export function displayScaleFor(path: string | undefined): number {
  // The plan stores a ratio from 0 to 1, but the field shows a percentage.
  return path?.split('.').at(-1) === 'qualifiedRatio' ? 100 : 1;
}

/** Converts a limit from a message of the plan's check to the unit that the field shows. */
export function boundInDisplayUnit(limit: string, path: string): string {
  const scale = displayScaleFor(path);
  const shown = Number(limit) * scale;
  return scale === 1 || !Number.isFinite(shown) ? limit : String(shown);
}

export const RETIREMENT_AGE_BOUNDS = boundsForPath('household.people.N.retirementAge');
export const SS_CLAIM_AGE_YEARS_BOUNDS = boundsForPath('incomes.N.claimAge.years');
