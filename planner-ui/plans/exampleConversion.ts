import type { Plan, PlanParse } from '#engine/model/plan.ts';
import { replacePlanRecord, summaryOf } from './deviceDatabase.ts';
import { type CopyOptions, convertedFromExample } from './planChecks.ts';
import { planCopies } from './planCopies.ts';

/** Puts the user's plan in the place of the example's copy, so that never both are there, or none. */
export async function convertExampleToUserPlan(
  example: Plan,
  options?: CopyOptions,
): Promise<PlanParse> {
  const conversion = convertedFromExample(example, options);
  if (conversion.ok) {
    const { plan } = conversion;
    await replacePlanRecord(example.id, plan);
    // The plan is stored. The next list copies what this could not.
    await planCopies()
      .keepPlan(summaryOf(plan), plan)
      .catch(() => {});
  }
  return conversion;
}
