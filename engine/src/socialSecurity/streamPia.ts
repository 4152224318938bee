import type { Person } from '../model/household.ts';
import type { SocialSecurityIncome, YearEarning } from '../model/incomes.ts';
import { piaWithCostOfLivingIncreases } from './benefitAdjustments.ts';
import { dobOfRecord, effectiveBirthYear } from './claimingArithmetic.ts';
import {
  computationBaseYears,
  computePiaFromEarnings,
  type EarningsProjection,
  ELIGIBILITY_AGE,
  isPiaFromEarningsError,
  type PiaFromEarningsError,
  type PiaFromEarningsInput,
  type PiaFromEarningsResult,
} from './piaFromEarnings.ts';

/** The year in whose dollars a PIA is wanted, and the increase assumed where none is published. */
export interface PiaAsOf {
  readonly startYear: number;
  readonly colaAssumptionPct: number;
}

export type StreamPiaResolution =
  | { readonly status: 'entered'; readonly piaMonthly: number }
  | { readonly status: 'noPiaNoEarnings' }
  | { readonly status: 'earningsError'; readonly error: PiaFromEarningsError }
  | {
      readonly status: 'fromEarnings';
      readonly piaMonthly: number;
      readonly detail: PiaFromEarningsResult;
      /** The years whose cost-of-living increase is the plan's assumption. */
      readonly standInColaYears: readonly number[];
    };

type PiaSource = Readonly<
  Pick<SocialSecurityIncome, 'piaMonthly' | 'earnings' | 'earningsProjection'>
>;
type Worker = Readonly<Pick<Person, 'dob' | 'retirementAge'>>;

/**
 * The primary insurance amount (PIA) of a stream. If it was entered, it is in today's dollars. If
 * it is computed from earnings, it is in dollars of `asOf.startYear`, or as of the year of
 * eligibility if `asOf` is null.
 */
export function resolveStreamPiaMonthly(
  stream: PiaSource,
  person: Worker,
  asOf: PiaAsOf | null,
): StreamPiaResolution {
  if (stream.piaMonthly !== null) return { status: 'entered', piaMonthly: stream.piaMonthly };
  const input = streamPiaFromEarningsInput(stream, person);
  if (input === null) return { status: 'noPiaNoEarnings' };
  const detail = computePiaFromEarnings(input);
  if (isPiaFromEarningsError(detail)) return { status: 'earningsError', error: detail };
  const { piaMonthly, standInYears } = piaAsOf(detail, asOf);
  return { status: 'fromEarnings', piaMonthly, detail, standInColaYears: standInYears };
}

/**
 * Raises a computed PIA by the increases from the year of eligibility to the year before
 * `asOf.startYear`. Leaves it as it is if `asOf` is null.
 */
export function piaAsOf(
  { piaMonthly, eligibilityYear }: PiaFromEarningsResult,
  asOf: PiaAsOf | null,
): { readonly piaMonthly: number; readonly standInYears: readonly number[] } {
  if (asOf === null) return { piaMonthly, standInYears: [] };
  const { startYear, colaAssumptionPct } = asOf;
  return piaWithCostOfLivingIncreases(
    piaMonthly,
    eligibilityYear,
    startYear - 1,
    colaAssumptionPct,
  );
}

/** Null without an earnings record. */
export function streamPiaFromEarningsInput(
  stream: PiaSource,
  person: Worker,
): PiaFromEarningsInput | null {
  if (stream.earnings === null || stream.earnings.length === 0) return null;
  const { year, month, day } = dobOfRecord(person);
  return piaInputFromEarnings(
    year,
    month,
    day,
    stream.earnings,
    resolveEarningsProjection(stream.earningsProjection, person.retirementAge),
  );
}

/**
 * Null without a projection. If neither the projection nor the person has an age at which earnings
 * end, they go on through all years that may count.
 */
export function resolveEarningsProjection(
  projection: PiaSource['earningsProjection'],
  retirementAge: number | null,
): EarningsProjection | null {
  if (projection == null) return null;
  const { assumedAnnualEarnings, throughAge } = projection;
  return { assumedAnnualEarnings, throughAge: throughAge ?? retirementAge ?? ELIGIBILITY_AGE };
}

export function piaInputFromEarnings(
  dobYear: number,
  dobMonth: number,
  dobDay: number,
  earnings: readonly Readonly<YearEarning>[],
  projection: EarningsProjection | null = null,
): PiaFromEarningsInput {
  const { firstBaseYear, lastBaseYear } = computationBaseYears(
    effectiveBirthYear(dobYear, dobMonth, dobDay),
  );
  const latestYear = earnings.reduce((latest, row) => Math.max(latest, row.year), firstBaseYear);
  return {
    dobYear,
    dobMonth,
    dobDay,
    earnings,
    lastEarningsYear: Math.min(latestYear, lastBaseYear),
    projection,
  };
}
