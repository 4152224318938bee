import {
  dobMonth,
  dobYear,
  householdPlanningHorizonYear,
  lastYearAlive,
} from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';
import { marketplaceMonths } from '#engine/projection/annualPass/healthcare/healthcareExpenses.ts';

/**
 * The plan's years from `firstYear` on in which somebody is too young for Medicare for at least a
 * month, whether retired or not.
 */
export function marketplaceYears(plan: Plan, firstYear: number): number[] {
  const years: number[] = [];
  for (let year = firstYear; year <= householdPlanningHorizonYear(plan); year++) {
    const isNeeded = plan.household.people.some((person) => {
      const alive = year <= lastYearAlive(person);
      const ageAttained = year - dobYear(person.dob);
      return marketplaceMonths({ alive, ageAttained }, dobMonth(person.dob)) > 0;
    });
    if (isNeeded) years.push(year);
  }
  return years;
}
