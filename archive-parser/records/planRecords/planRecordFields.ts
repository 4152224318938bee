/*
 * Wraps the hand-written checks for ids, times, digests and notes as zod schemas, so that larger
 * schemas can be built from them while the rules stay in the check functions. The `z.custom`
 * schemas reject a value or pass it on unchanged, whereas `advisor` outputs what
 * `parseAdvisorIdentity` makes of it. `Kept` exists for the type checker alone and freezes nothing
 * at run time.
 */
import * as z from 'zod';
import { parseAdvisorIdentity } from '../firm/advisorIdentity.ts';
import { isInstant, isRevision, isSha256Digest } from '../recordKinds.ts';
import {
  MAX_PLAN_RECORD_JSON_CHARS,
  MAX_PLAN_RECORD_NOTE_CHARS,
  MAX_PLAN_RECORD_VERSION_CHARS,
} from '../recordLimits.ts';
import {
  validPersistedNote,
  validPlanRecordId,
  validVersionStamp,
  validYear,
} from './planRecordChecks.ts';

// Schemas for the values in plan records and in the settings for them.

export const recordId = z.custom<string>(validPlanRecordId);
export const instant = z.custom<string>(isInstant);
export const revision = z.custom<number>(isRevision);
export const year = z.custom<number>(validYear);
export const sha256 = z.custom<string>(isSha256Digest);
export const version = z.custom<string>(validVersionStamp);
export const jsonText = z.string().min(1).max(MAX_PLAN_RECORD_JSON_CHARS);
export const note = z.custom<string>((value) =>
  validPersistedNote(value, MAX_PLAN_RECORD_NOTE_CHARS),
);
/**
 * The third argument lets '' through, which `note` rejects.
 */
export const noteOrNone = z.custom<string>((value) =>
  validPersistedNote(value, MAX_PLAN_RECORD_NOTE_CHARS, true),
);
export const shortNote = z.custom<string>((value) =>
  validPersistedNote(value, MAX_PLAN_RECORD_VERSION_CHARS),
);
export const advisor = z.unknown().transform((value, { addIssue }) => {
  const identity = parseAdvisorIdentity(value);
  if (identity) return identity;
  // Without a reported issue, zod would treat the returned `z.NEVER` as a successful result.
  addIssue('expected an adviser');
  return z.NEVER;
});

/** Makes a type read-only at every level. */
export type Kept<Value> = Value extends object
  ? { readonly [Member in keyof Value]: Kept<Value[Member]> }
  : Value;
