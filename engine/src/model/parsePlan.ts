import { runPlanCrossFieldChecks } from './checks/runChecks.ts';
import { withRules } from './fieldKinds.ts';
import { type Plan, planObjectSchema } from './planSchema.ts';
import { readStored } from './readStored.ts';

const planSchema = withRules(planObjectSchema, runPlanCrossFieldChecks);

export type PlanParse =
  | { readonly ok: true; readonly plan: Plan }
  | { readonly ok: false; readonly issues: readonly string[] };

/**
 * Reads any JSON value as a plan, or says all that is wrong with it. Never throws. Everything else
 * in the engine works on plans that passed it.
 */
export function parsePlan(value: unknown): PlanParse {
  const read = readStored(planSchema, value);
  return read.ok ? { ok: true, plan: read.value } : read;
}
