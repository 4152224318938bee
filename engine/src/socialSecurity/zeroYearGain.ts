import {
  computePiaFromEarnings,
  computeWithReplacedYear,
  isPiaFromEarningsError,
  type PiaFromEarningsInput,
} from './piaFromEarnings.ts';
import { type PiaAsOf, piaAsOf } from './streamPia.ts';

/** What earning an amount in a year without earnings would add to the PIA. */
export interface ZeroYearGain {
  readonly year: number;
  readonly amount: number;
  readonly piaBefore: number;
  readonly piaAfter: number;
  readonly gainMonthly: number;
  /** The gain in dollars of `asOf.startYear`. Equals `gainMonthly` if `asOf` is null. */
  readonly startYearGainMonthly: number;
}

/**
 * Null if `amount` is not a positive number, if no PIA can be computed, or if all years that count
 * have earnings.
 */
export function zeroYearReplacementGain(
  input: PiaFromEarningsInput,
  amount: number,
  asOf: PiaAsOf | null = null,
): ZeroYearGain | null {
  if (!(amount > 0 && amount < Infinity)) return null;
  const before = computePiaFromEarnings(input);
  if (isPiaFromEarningsError(before) || before.zeroYearsInAime === 0) return null;
  const year = before.indexedYears.findLast((row) => row.rawEarnings === 0)?.year;
  if (year === undefined) return null;
  const after = computeWithReplacedYear(input, { year, amount });
  if (isPiaFromEarningsError(after)) return null;
  return {
    year,
    amount,
    piaBefore: before.piaMonthly,
    piaAfter: after.piaMonthly,
    gainMonthly: toDime(after.piaMonthly - before.piaMonthly),
    startYearGainMonthly: toDime(
      piaAsOf(after, asOf).piaMonthly - piaAsOf(before, asOf).piaMonthly,
    ),
  };
}

function toDime(amount: number): number {
  return Math.round(amount * 10) / 10;
}

/**
 * An amount to try in `zeroYearReplacementGain`: the projected earnings, or else the latest
 * recorded ones.
 */
export function zeroYearSampleEarnings(input: PiaFromEarningsInput): number | null {
  const result = computePiaFromEarnings(input);
  if (!isPiaFromEarningsError(result)) {
    const projected = result.indexedYears.find((row) => row.projected);
    if (projected !== undefined) return projected.rawEarnings;
  }
  let latest: PiaFromEarningsInput['earnings'][number] | undefined;
  for (const row of input.earnings) {
    if (latest === undefined || row.year >= latest.year) latest = row;
  }
  return latest?.amount ?? null;
}
