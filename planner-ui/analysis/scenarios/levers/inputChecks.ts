import { boundsForPath } from '../../../planFields/fieldBounds.ts';
import type { FieldBounds } from '../../../planFields/schemaBounds.ts';

export interface NumberLimits extends FieldBounds {
  readonly integer?: boolean;
}

/** Says what is wrong with a parameter. Null if nothing is. */
export function validateNumber(
  value: unknown,
  label: string,
  { integer = false, min, exclusiveMin, max, exclusiveMax }: NumberLimits = {},
): string | null {
  if (typeof value !== 'number' || !Number.isFinite(value)) {
    return `${label} must be a finite number.`;
  }
  if (integer && !Number.isInteger(value)) return `${label} must be a whole number.`;
  if (exclusiveMin !== undefined && value <= exclusiveMin) {
    return `${label} must be greater than ${exclusiveMin}.`;
  }
  if (min !== undefined && value < min) return `${label} must be at least ${min}.`;
  if (exclusiveMax !== undefined && value >= exclusiveMax) {
    return `${label} must be less than ${exclusiveMax}.`;
  }
  return max !== undefined && value > max ? `${label} must be at most ${max}.` : null;
}

const CALENDAR_YEAR = { integer: true, ...boundsForPath('household.stateMoves.N.fromYear') };

export function validateCalendarYear(value: unknown, label: string): string | null {
  return validateNumber(value, label, CALENDAR_YEAR);
}

export function firstIssue(...issues: readonly (string | null)[]): string | null {
  return issues.find((issue) => issue !== null) ?? null;
}
