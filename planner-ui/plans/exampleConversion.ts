import type { Plan, PlanParse } from '#engine/model/plan.ts';
import { replacePlanRecord, summaryOf } from './deviceDatabase.ts';
import { type CopyOptions, convertedFromExample } from './planChecks.ts';
import { planCopies } from './planCopies.ts';

/**
 * Replaces the device copy of an example by a plan of the user's own, so that there are never both
 * or neither.
 */
export async function convertExampleToUserPlan(
  example: Plan,
  options?: CopyOptions,
): Promise<PlanParse> {
  const conversion = convertedFromExample(example, options);
  if (conversion.ok) {
    const { plan } = conversion;
    await replacePlanRecord(example.id, plan);
    // The plan is stored already. If making its copy fails, the next listing of plans makes it.
    await planCopies()
      .keepPlan(summaryOf(plan), plan)
      .catch(() => {});
  }
  return conversion;
}
