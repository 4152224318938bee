import { hasControlCharacters, isCleanText, isTextOf } from '../recordKinds.ts';
import { MAX_PLAN_RECORD_VERSION_CHARS } from '../recordLimits.ts';

export const PLAN_RECORD_FORMAT_VERSION = 1;

export const PLAN_RECORD_STATUSES = [
  'draft',
  'pending-approval',
  'approved',
  'superseded',
  'withdrawn',
  'superseded-by-competitor',
] as const;
export type PlanRecordStatus = (typeof PLAN_RECORD_STATUSES)[number];

/** Whether plan records can contain this id of a record, client, plan or baseline. */
export function validPlanRecordId(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z\d][\w.:-]{0,199}$/i.test(value);
}

export function validYear(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 1900 && (value as number) <= 2300;
}

/** Whether plan records can contain this version of a program. */
export function validVersionStamp(value: unknown): value is string {
  return isTextOf(value, 1, MAX_PLAN_RECORD_VERSION_CHARS) && !hasControlCharacters(value);
}

export function validPersistedNote(
  value: unknown,
  maxChars: number,
  mayBeEmpty = false,
): value is string {
  return isCleanText(value, maxChars) && (mayBeEmpty || value !== '');
}
