import { formatYearRuns } from '#engine/foundation/yearLists.ts';
import { acaContractRemovalFor } from '#engine/model/acaContractRemovals.ts';
import type { HealthcareConfig } from '#engine/model/plan.ts';
import { LATEST_ACA_COVERAGE_YEAR } from '#engine/params/yearTables.ts';
import { REMOVED_BY_PHRASE } from '../../../explain/unpricedCreditTexts.ts';

/** Returns the `years` for which the plan has no credit details. */
export function yearsWithoutDetails(
  { acaYears = [] }: HealthcareConfig,
  years: readonly number[],
): number[] {
  const known = new Set(acaYears.map(({ year }) => year));
  return years.filter((year) => !known.has(year));
}

/**
 * Says of each year why it has no credit details. Leaves out years after
 * `LATEST_ACA_COVERAGE_YEAR`, whose credit is not counted even if there are details.
 */
export function missingDetailsSentences(
  healthcare: HealthcareConfig,
  years: readonly number[],
): string[] {
  const priced = years.filter((year) => year <= LATEST_ACA_COVERAGE_YEAR);
  const byEdit = Map.groupBy(priced, (year) => acaContractRemovalFor(healthcare, year));
  return [...byEdit].map(([edit, yearsOfEdit]) => {
    const why = edit === null ? 'no details yet' : `details removed by ${REMOVED_BY_PHRASE[edit]}`;
    return `${formatYearRuns(yearsOfEdit)}: ${why}, so the credit is not counted.`;
  });
}
