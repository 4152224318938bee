import { addAmount } from '#engine/foundation/addAmount.ts';
import { dobYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { wageIncomeStreams } from '#engine/projection/annualPass/income/wages.ts';
import { planInflationFactorFrom } from './planInflation.ts';

/** What a person earns in a year, in that year's dollars. */
export type WagesInYear = (personId: string, year: number) => number;

/** For how many years after the plan's start wages follow inflation. Nobody works that long. */
const LAST_WAGE_OFFSET = 120;

/** The plan's wages as in the projection, but as if nobody died. */
export function planWages(
  { household, incomes, assumptions }: Pick<Plan, 'household' | 'incomes' | 'assumptions'>,
  startYear: number,
): WagesInYear {
  const personById = new Map(household.people.map((person) => [person.id, person]));
  const lastYear = startYear + LAST_WAGE_OFFSET;
  const inflation = planInflationFactorFrom(assumptions.inflationPct, startYear, lastYear);
  const wagesByYear = new Map<number, ReadonlyMap<string, number>>();
  const wagesIn = (year: number): ReadonlyMap<string, number> => {
    const rows = wageIncomeStreams({
      year,
      startYear,
      incomes,
      personById,
      inflFactor: inflation(startYear, Math.min(year, lastYear)),
      stateOf: (id) => ({
        personId: id,
        alive: true,
        lifeAge: Number.POSITIVE_INFINITY,
        ageAttained: year - dobYear(personById.get(id)?.dob ?? ''),
      }),
    });
    const wages = new Map<string, number>();
    for (const { personId, amount } of rows) addAmount(wages, personId, amount);
    return wages;
  };
  return (personId, year) => {
    if (year < startYear) return 0;
    const wages = wagesByYear.get(year) ?? wagesIn(year);
    wagesByYear.set(year, wages);
    return wages.get(personId) ?? 0;
  };
}
