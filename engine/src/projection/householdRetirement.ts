import { canonicalPeopleOrder, dobYear, lastYearAlive, type Person } from '../model/household.ts';
import type { Plan } from '../model/planSchema.ts';

/** What decides when somebody retires. */
export type RetirementRule =
  | 'retirementAge'
  | 'wagesPastRetirementAge'
  | 'wagesEnd'
  /**
   * The person has no retirement age, and no wages in the plan's years. So the person counts as
   * retired from the plan's first year on.
   */
  | 'startYear';

export interface PersonRetirement {
  readonly personId: string;
  /** The first year without work. With the rule `startYear`, the plan's first year. */
  readonly year: number;
  readonly rule: RetirementRule;
  readonly lastYearAlive: number;
  readonly retiresInPlan: boolean;
}

export interface HouseholdRetirement {
  /** The retirement of the last person to retire within the plan. Null if nobody does. */
  readonly retirement: PersonRetirement | null;
  readonly notRetiring: readonly PersonRetirement[];
}

type WorkingLives = Pick<Plan, 'household' | 'incomes'>;

export function householdRetirement(plan: WorkingLives, startYear: number): HouseholdRetirement {
  const notRetiring: PersonRetirement[] = [];
  let last: { readonly person: Person; readonly retirement: PersonRetirement } | null = null;
  for (const person of canonicalPeopleOrder(plan.household.people)) {
    const retirement = personRetirement(plan, person, startYear);
    const { year } = retirement;
    if (!retirement.retiresInPlan) notRetiring.push(retirement);
    else if (
      last === null ||
      year > last.retirement.year ||
      // If both retire in the same year and have the same birth date, the smaller id counts,
      // although the canonical order compares `sex` before ids.
      (year === last.retirement.year &&
        person.dob === last.person.dob &&
        person.id < last.person.id)
    ) {
      last = { person, retirement };
    }
  }
  return { retirement: last?.retirement ?? null, notRetiring };
}

export function personRetirement(
  { incomes }: Pick<Plan, 'incomes'>,
  person: Person,
  startYear: number,
): PersonRetirement {
  const { id: personId, retirementAge } = person;
  const end = lastYearAlive(person);
  // Somebody who stops at 65½ still works in the year of the 65th birthday.
  const yearWithoutWork = (stopAge: number) => dobYear(person.dob) + Math.ceil(stopAge);

  let afterWages = Number.NEGATIVE_INFINITY;
  for (const income of incomes) {
    if (income.type !== 'wages' || income.personId !== personId || income.annualGross <= 0)
      continue;
    const stopAge = income.endAge ?? retirementAge;
    const year = stopAge === null ? end + 1 : Math.min(yearWithoutWork(stopAge), end + 1);
    afterWages = Math.max(afterWages, year);
  }
  const retired = (year: number, rule: RetirementRule): PersonRetirement => ({
    personId,
    year,
    rule,
    lastYearAlive: end,
    retiresInPlan: Math.max(year, startYear) <= end,
  });
  if (retirementAge !== null) {
    const year = yearWithoutWork(retirementAge);
    return afterWages > year
      ? retired(afterWages, 'wagesPastRetirementAge')
      : retired(year, 'retirementAge');
  }
  return afterWages > startYear ? retired(afterWages, 'wagesEnd') : retired(startYear, 'startYear');
}
