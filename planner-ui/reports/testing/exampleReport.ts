import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { getExampleById } from '../../examples/examplePlans.ts';
import type { StandaloneReportInput } from '../standaloneReport.ts';

/** The input for a report on an example plan, which a test may change first. */
export function exampleReport(
  id: string,
  change: (plan: Plan) => void = () => {},
): Omit<StandaloneReportInput, 'branding'> {
  const plan = getExampleById(id)?.build();
  if (!plan) throw new Error(`There is no example ${id}`);
  change(plan);
  const { result, summary, startYear } = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR });
  return { plan, result, summary, startYear };
}
