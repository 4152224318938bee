import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { hasControlCharacters, isIsoCivilDate, isRecordId, isTextOf } from '../recordKinds.ts';
import { MAX_HOUSEHOLD_MAP_HISTORY, MAX_HOUSEHOLD_MAP_NODE_KEY_CHARS } from '../recordLimits.ts';

export const HOUSEHOLD_MAP_FORMAT_VERSION = 1;

/**
 * Returns the key of what an annotation or an action is about, such as an account. Null if it is
 * invalid.
 */
export function cleanNodeKey(value: unknown): string | null {
  const isKey =
    isTextOf(value, 1, MAX_HOUSEHOLD_MAP_NODE_KEY_CHARS) && !hasControlCharacters(value);
  return isKey ? value : null;
}

/** Identifies an annotation or an action, and what it is about. These members never change. */
export interface HouseholdMapSubject {
  readonly id: string;
  readonly clientId: string;
  readonly nodeKey: string;
}

/**
 * Whether a stored annotation or action has the content that `bodyOf` builds from its subject and
 * history.
 */
export function followsFromHistory<Entry>(
  value: unknown,
  isEntry: (entry: unknown) => entry is Entry,
  bodyOf: (subject: HouseholdMapSubject, history: readonly Entry[]) => object,
): boolean {
  if (!isPlainRecord(value) || !isHouseholdMapHistory(value['history'], isEntry)) return false;
  const { id, clientId, history } = value;
  const nodeKey = cleanNodeKey(value['nodeKey']);
  if (!isRecordId(id) || !isRecordId(clientId) || nodeKey === null) return false;
  const body = bodyOf({ id, clientId, nodeKey }, history);
  return Object.entries(body).every(([member, content]) => value[member] === content);
}

/** Null if no date is given, undefined if the value is not a valid date. */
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
