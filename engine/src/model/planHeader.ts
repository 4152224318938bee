import * as z from 'zod';
import { idSchema, wholeNumber } from './fieldKinds.ts';
import { planIssueText } from './planIssue.ts';

const planHeaderSchema = z.object({
  schemaVersion: wholeNumber(1),
  id: idSchema,
  name: z.string().min(1),
});

/** What a plan document of any version says of itself. */
export type PlanHeader = z.output<typeof planHeaderSchema>;

export type PlanHeaderReading =
  | { readonly ok: true; readonly header: PlanHeader }
  | { readonly ok: false; readonly issues: readonly string[] };

/** Reads a document's header before anything else is known of it; the rest is not looked at. */
export function readPlanHeader(value: unknown): PlanHeaderReading {
  const { success, data, error } = planHeaderSchema.safeParse(value);
  return success
    ? { ok: true, header: data }
    : { ok: false, issues: error.issues.map(planIssueText) };
}
