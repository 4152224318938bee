import { formatYearRuns } from '#engine/foundation/yearLists.ts';
import { acaContractRemovalFor } from '#engine/model/acaContractRemovals.ts';
import type { HealthcareConfig, Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { premiumCreditYears } from '../../../examples/createExamplePlan.ts';
import { REMOVED_BY_PHRASE } from '../../../explain/unpricedCreditTexts.ts';

/** The years with a premium before Medicare whose credit cannot be computed without details. */
export function yearsWithoutDetails(plan: Plan): number[] {
  const startYear = projectionStartYear(plan, new Date());
  const known = new Set(plan.expenses.healthcare.acaYears?.map(({ year }) => year));
  return premiumCreditYears(plan).filter((year) => year >= startYear && !known.has(year));
}

/** Says of each year why it has no details. */
export function missingDetailsSentences(
  healthcare: HealthcareConfig,
  years: readonly number[],
): string[] {
  const byEdit = Map.groupBy(years, (year) => acaContractRemovalFor(healthcare, year));
  return [...byEdit].map(([edit, yearsOfEdit]) => {
    const why = edit === null ? 'no details yet' : `details removed by ${REMOVED_BY_PHRASE[edit]}`;
    return `${formatYearRuns(yearsOfEdit)}: ${why}, so the credit is not counted.`;
  });
}
