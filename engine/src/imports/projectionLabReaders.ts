import { groupedNumber } from '../foundation/groupedNumber.ts';
import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import { MAX_PROJECTIONLAB_RECORDS, MAX_REASONABLE_DOLLARS } from './importLimits.ts';
import { parseMoney } from './moneyAndDates.ts';

export const UNRECOGNIZED_MESSAGE =
  'This file does not match a ProjectionLab data export we recognize (expected a "currentFinances" section with accounts). ProjectionLab may have changed its format. You can still bring balances over with the broker CSV or spreadsheet import.';

export const TOO_MANY_RECORDS_MESSAGE = `This ProjectionLab export contains more than ${groupedNumber(MAX_PROJECTIONLAB_RECORDS)} records in the sections this importer reads. Split or simplify the export, or bring balances over with the broker CSV or spreadsheet import.`;

export function firstString(record: JsonRecord, ...keys: readonly string[]): string | undefined {
  return firstOf(record, keys, asString)?.value;
}

export function firstDollars(record: JsonRecord, ...keys: readonly string[]): number | undefined {
  return firstDollarsKeyed(record, ...keys)?.value;
}

/** Returns an amount with the name under which it was found. */
export function firstDollarsKeyed(
  record: JsonRecord,
  ...keys: readonly string[]
): KeyedValue<number> | undefined {
  return firstOf(record, keys, asDollars);
}

interface KeyedValue<Value> {
  readonly key: string;
  readonly value: Value;
}

/** Looks a value up under several names, because exports may differ in these names. */
function firstOf<Value>(
  record: JsonRecord,
  keys: readonly string[],
  read: (value: unknown) => Value | undefined,
): KeyedValue<Value> | undefined {
  for (const key of keys) {
    const value = read(record[key]);
    if (value !== undefined) return { key, value };
  }
  return undefined;
}

export function asString(value: unknown): string | undefined {
  return typeof value === 'string' ? value.trim() || undefined : undefined;
}

export function asDollars(value: unknown): number | undefined {
  const amount = typeof value === 'string' ? parseMoney(value) : value;
  const isAmount = typeof amount === 'number' && amount >= 0 && amount <= MAX_REASONABLE_DOLLARS;
  return isAmount ? amount : undefined;
}

export function asRecord(value: unknown): JsonRecord | undefined {
  return isPlainRecord(value) ? value : undefined;
}

export function asArray(value: unknown): readonly unknown[] | undefined {
  return Array.isArray(value) ? value : undefined;
}
