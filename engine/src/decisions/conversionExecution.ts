import { addAmount } from '../foundation/addAmount.ts';
import { planDollarsToLedgerCents } from '../model/exactCents.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import type { YearConversion } from './candidate.ts';

/** How much of a schedule of conversions a projection carried out. */
export interface ConversionExecution {
  readonly requestedTotal: number;
  readonly executedTotal: number;
  /** At most 1. */
  readonly executedRatio: number;
  readonly firstMateriallyUnexecutedYear: number | null;
  readonly materialTotalShortfall: boolean;
  readonly executedByYear: readonly YearConversion[];
}

export interface ConversionThresholds {
  readonly minimumRequestedConversionDollars: number;
  readonly materialConversionShortfallDollars: number;
  readonly materialConversionShortfallPct: number;
}

export function conversionScheduleTotal(conversions: readonly YearConversion[]): number {
  return conversions.reduce((sum, { amount }) => {
    if (!Number.isFinite(amount)) {
      throw new RangeError(`A conversion schedule's amounts must be finite; got ${amount}`);
    }
    return sum + amount;
  }, 0);
}

export function buildConversionExecution(
  requested: readonly YearConversion[],
  { years }: Pick<ProjectionResult, 'years'>,
  thresholds: ConversionThresholds,
): ConversionExecution {
  const requestedTotal = conversionScheduleTotal(requested);
  const executedTotal = years.reduce((sum, { rothConversion }) => sum + rothConversion, 0);
  const margin = (amount: number) =>
    Math.max(
      thresholds.materialConversionShortfallDollars,
      amount * thresholds.materialConversionShortfallPct,
    );
  const byYear = new Map<number, number>();
  for (const { year, amount } of requested) addAmount(byYear, year, amount);
  const unexecuted = [...byYear]
    .filter(([year, amount]) => {
      const executed = years.find((row) => row.year === year)?.rothConversion ?? 0;
      return amount - executed > margin(amount);
    })
    .map(([year]) => year);
  return {
    requestedTotal,
    executedTotal,
    executedRatio: requestedTotal > 0 ? Math.min(1, executedTotal / requestedTotal) : 1,
    firstMateriallyUnexecutedYear: unexecuted.length > 0 ? Math.min(...unexecuted) : null,
    materialTotalShortfall:
      requestedTotal >= thresholds.minimumRequestedConversionDollars &&
      requestedTotal - executedTotal > margin(requestedTotal),
    executedByYear: executedConversions({ years }),
  };
}

/** What a projection converted, to the cent. A dollar or less is no conversion. */
export function executedConversions({ years }: Pick<ProjectionResult, 'years'>): YearConversion[] {
  return years
    .filter(({ rothConversion }) => rothConversion > 1)
    .map(({ year, rothConversion }) => ({
      year,
      amount: planDollarsToLedgerCents(rothConversion) / 100,
    }));
}
