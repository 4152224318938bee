import { hasControlCharacters, isIsoCivilDate, isTextOf } from './recordKinds.ts';
import { MAX_HOUSEHOLD_MAP_HISTORY, MAX_HOUSEHOLD_MAP_NODE_KEY_CHARS } from './recordLimits.ts';

export const HOUSEHOLD_MAP_FORMAT_VERSION = 1;

/** The key under which the map of a household knows a person, an account or anything else it shows. */
export function cleanNodeKey(value: unknown): string | null {
  const isKey =
    isTextOf(value, 1, MAX_HOUSEHOLD_MAP_NODE_KEY_CHARS) && !hasControlCharacters(value);
  return isKey ? value : null;
}

/** Undefined for what is no day. No day is an answer too, which is null. */
export function cleanAsOfIso(value: unknown): string | null | undefined {
  if (value === undefined || value === null) return null;
  return isIsoCivilDate(value) ? value : undefined;
}

export function isHouseholdMapHistory<Entry>(
  value: unknown,
  isEntry: (entry: unknown) => entry is Entry,
): value is Entry[] {
  if (!Array.isArray(value) || value.length === 0) return false;
  return value.length <= MAX_HOUSEHOLD_MAP_HISTORY && value.every(isEntry);
}
