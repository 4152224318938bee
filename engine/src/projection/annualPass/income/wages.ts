/*
 * Turns the plan's wage streams into one row for each stream that pays in the year, in that year's
 * dollars. The person's state decides whether a stream pays at all, and raises and inflation then
 * scale its gross.
 */
import type { Person } from '../../../model/household.ts';
import type { IncomeStream } from '../../../model/incomes.ts';
import type { WageSite } from '../ledger/cashFlowYearSites.ts';
import type { YearFacts } from '../yearFacts.ts';

export interface WageYear extends Pick<YearFacts, 'year' | 'inflFactor' | 'stateOf'> {
  readonly incomes: readonly IncomeStream[];
  readonly personById: ReadonlyMap<string, Pick<Person, 'retirementAge'>>;
  readonly startYear: number;
}

/**
 * A year's wages. They end before the year in which `ageAttained` reaches `endAge`, or the
 * retirement age if there is no `endAge`.
 */
export function wageIncomeStreams(wages: WageYear): WageSite[] {
  const rows: WageSite[] = [];
  for (const income of wages.incomes) {
    if (income.type !== 'wages') continue;
    const { id: incomeStreamId, personId, annualGross, realGrowthPct } = income;
    const { alive, ageAttained } = wages.stateOf(personId);
    // An `endAge` wins even if it lies after retirement. With neither age known, only death ends
    // the wages.
    const stopAge = income.endAge ?? wages.personById.get(personId)?.retirementAge ?? null;
    if (!alive || (stopAge !== null && ageAttained >= stopAge)) continue;
    // The exponent is 0 in the start year, so `annualGross` is the pay before any raise.
    const raises = (1 + realGrowthPct / 100) ** (wages.year - wages.startYear);
    rows.push({ incomeStreamId, personId, amount: annualGross * raises * wages.inflFactor });
  }
  return rows;
}
