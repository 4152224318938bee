import { runPlanCrossFieldChecks } from './checks/runChecks.ts';
import { withRules } from './fieldKinds.ts';
import { type Plan, planObjectSchema } from './planSchema.ts';
import { readStored } from './readStored.ts';

const planSchema = withRules(planObjectSchema, runPlanCrossFieldChecks);

export type PlanParse =
  | { readonly ok: true; readonly plan: Plan }
  | { readonly ok: false; readonly issues: readonly string[] };

/**
 * Reads a JSON value as a plan of the current version, or says what is wrong with it. Throws only
 * if `readStored` does.
 */
export function parsePlan(value: unknown): PlanParse {
  const read = readStored(planSchema, value);
  return read.ok ? { ok: true, plan: read.value } : read;
}
