import type * as z from 'zod';
import { planIssueText } from './planIssue.ts';

export type StoredRead<Value> =
  | { readonly ok: true; readonly value: Value }
  | { readonly ok: false; readonly issues: readonly string[] };

/**
 * Reads a JSON value by a schema, or says what is wrong with it. Throws only unexpected errors,
 * such as one from a faulty rule of the schema.
 */
export function readStored<Schema extends z.ZodType>(
  schema: Schema,
  value: unknown,
): StoredRead<z.output<Schema>> {
  try {
    const { success, data, error } = schema.safeParse(value);
    return success
      ? { ok: true, value: data }
      : { ok: false, issues: error.issues.map(planIssueText) };
  } catch (error) {
    // Zod passes all issues of a list as arguments of one call. Too many of them overflow the call
    // stack.
    if (!(error instanceof RangeError && error.message.includes('call stack'))) throw error;
    return {
      ok: false,
      issues: [planIssueText({ path: [], message: 'more is wrong here than can be listed' })],
    };
  }
}
