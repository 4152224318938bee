import type { YearConversion } from '../decisions/candidate.ts';
import { conversionScheduleTotal } from '../decisions/conversionExecution.ts';
import { addAmount } from '../foundation/addAmount.ts';
import { planDollarsToLedgerCents } from '../model/exactCents.ts';
import type { OptimizerSchedule } from './types/schedule.ts';

/** Rounds to the cent, because conversions that name their accounts are carried out to the cent. */
export const roundDollars = (amount: number): number => signedCents(amount) / 100;

export function signedCents(amount: number): number {
  const cents = planDollarsToLedgerCents(Math.abs(amount));
  return amount < 0 && cents > 0 ? -cents : cents;
}

/** The total of each year, in the order in which the years first appear. */
export function aggregateConversions(conversions: readonly YearConversion[]): Map<number, number> {
  const byYear = new Map<number, number>();
  for (const { year, amount } of conversions) addAmount(byYear, year, amount);
  return byYear;
}

/** The solver's schedule with other conversions. All its other figures stay the solver's. */
export function scheduleWithConversions(
  schedule: OptimizerSchedule,
  conversions: readonly YearConversion[],
): OptimizerSchedule {
  const byYear = aggregateConversions(conversions);
  return {
    ...schedule,
    schedule: schedule.schedule.map((row) => ({
      ...row,
      conversion: roundDollars(byYear.get(row.year) ?? 0),
    })),
    conversions,
    conversionTotal: conversionScheduleTotal(conversions),
  };
}
