import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { parseCivilIsoDate } from '#engine/params/civilDates.ts';
import { MAX_ACTOR_CHARS, MAX_ID_CHARS, MAX_ROW_ID_CHARS } from './recordLimits.ts';

/**
 * Whether most kinds of records can refer to this id. Imported clients and plans may have longer
 * ones, to which only some kinds can refer. Plan records are stricter: see `validPlanRecordId`.
 */
export function isRecordId(value: unknown): value is string {
  return isTextOf(value, 1, MAX_ID_CHARS);
}

/** Whether a library can store something under this id, find it again and back it up. */
export function isRowId(value: unknown): value is string {
  // Writing half a surrogate pair to a file replaces it by another character, so the id would
  // change.
  return isTextOf(value, 1, MAX_ROW_ID_CHARS) && value.isWellFormed();
}

/** Whether a value is a revision, which counts the changes of a record from 1. */
export function isRevision(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) > 0;
}

/** Who made a change: an adviser's e-mail. Null if the adviser is unknown or has no e-mail. */
export function isActor(value: unknown): value is string | null {
  return value === null || isTextOf(value, 1, MAX_ACTOR_CHARS);
}

export interface ChangeStamp {
  readonly actor: string | null;
  readonly atIso: string;
}

/**
 * `captured` records were made in this library. `imported_unverified` ones come from a backup or an
 * archive. If somebody changes an imported meeting decision or tax checklist here, it becomes
 * `reaffirmed`.
 */
export const RECORD_PROVENANCES = ['captured', 'imported_unverified', 'reaffirmed'] as const;

const INSTANT = /^\d{4}-\d{2}-\d{2}(T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:\d{2})?)?$/;
const MAX_INSTANT_CHARS = 40;

/** An ISO 8601 date or date-time. This program writes UTC with milliseconds. */
export function isInstant(value: unknown): value is string {
  return (
    isTextOf(value, 1, MAX_INSTANT_CHARS) && INSTANT.test(value) && !Number.isNaN(Date.parse(value))
  );
}

/** A calendar day that a record may name. */
export function isIsoCivilDate(value: unknown): value is string {
  const date = typeof value === 'string' ? parseCivilIsoDate(value) : null;
  return date !== null && date.year >= 1900 && date.year <= 2300;
}

/** The length counts UTF-16 code units. */
export function isTextOf(value: unknown, minChars: number, maxChars: number): value is string {
  return typeof value === 'string' && value.length >= minChars && value.length <= maxChars;
}

/** Control characters that a note must not contain. Tabs and line breaks are allowed. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: the expression has to find control characters
const FORBIDDEN_NOTE_CONTROLS = /[\0-\x08\x0b\x0c\x0e-\x1f\x7f]/;
// biome-ignore lint/suspicious/noControlCharactersInRegex: the expression has to find control characters
const CONTROLS = /[\0-\x1f\x7f]/;

/**
 * Returns an entered text without the spaces around it. Null if the value is no text, is too long
 * or contains control characters other than tabs and line breaks.
 */
export function cleanText(value: unknown, maxChars: number): string | null {
  if (!isTextOf(value, 0, maxChars) || FORBIDDEN_NOTE_CONTROLS.test(value)) return null;
  return value.trim();
}

/** Like `cleanText`, but also null for an empty text. */
export function cleanRequiredText(value: unknown, maxChars: number): string | null {
  return cleanText(value, maxChars) || null;
}

/** Like `cleanText`, but undefined becomes an empty text. */
export function cleanOptionalText(value: unknown, maxChars: number): string | null {
  return value === undefined ? '' : cleanText(value, maxChars);
}

/**
 * Whether `cleanText` would leave the text unchanged. Stored texts are checked in this way, because
 * they were cleaned before.
 */
export function isCleanText(value: unknown, maxChars: number): value is string {
  return typeof value === 'string' && value === cleanText(value, maxChars);
}

export function hasControlCharacters(text: string): boolean {
  return CONTROLS.test(text);
}

/**
 * Cleans each entry of a list. Null if the value is no list or has too many entries, or if an entry
 * is refused.
 */
export function cleanList<Entry>(
  value: unknown,
  maxEntries: number,
  clean: (entry: unknown) => Entry | null,
): Entry[] | null {
  if (!Array.isArray(value) || value.length > maxEntries) return null;
  const entries = value.map(clean);
  return entries.includes(null) ? null : (entries as Entry[]);
}

export function areDistinct(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length;
}

/** Whether the value has the form of a SHA-256 digest with the prefix `sha256:`. */
export function isSha256Digest(value: unknown): value is string {
  return typeof value === 'string' && /^sha256:[0-9a-f]{64}$/.test(value);
}

/** Whether the value has the form of a fingerprint that `textFingerprint` returns. */
export function isScenarioSnapshotHash(value: unknown): value is string {
  return typeof value === 'string' && /^fnv1a64:[0-9a-f]{16}$/.test(value);
}

/** Whether the object has exactly these members. A member that is undefined counts, too. */
export function hasExactKeys(record: JsonRecord, keys: readonly string[]): boolean {
  const own = Object.keys(record);
  return own.length === keys.length && own.every((key) => keys.includes(key));
}

export function isSameCanonicalJson(left: unknown, right: unknown): boolean {
  return left === right || canonicalJson(left) === canonicalJson(right);
}

/** Undefined if the text is not valid JSON. No valid text results in undefined. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export interface RawPlanFields {
  readonly id: string;
  readonly name: string;
  readonly schemaVersion: number;
}

/**
 * Reads the id, name and schema version of a stored plan of any version. Null if one of them is
 * missing or invalid.
 */
export function parseRawPlanDocFields(json: string): RawPlanFields | null {
  const document = parseJson(json);
  if (!isPlainRecord(document)) return null;
  const { id, name, schemaVersion } = document;
  if (typeof id !== 'string' || typeof name !== 'string') return null;
  return Number.isInteger(schemaVersion)
    ? { id, name, schemaVersion: schemaVersion as number }
    : null;
}
