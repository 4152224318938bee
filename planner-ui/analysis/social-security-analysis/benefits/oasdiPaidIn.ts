import { addAmount } from '#engine/foundation/addAmount.ts';
import type { YearEarning } from '#engine/model/incomes.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { disabilityReplacesClaimAge } from '#engine/socialSecurity/disability.ts';
import {
  type SocialSecurityClaimant,
  socialSecurityClaimants,
} from '#engine/socialSecurity/openClaims.ts';
import { wageBaseForYearOrLatest } from '#engine/socialSecurity/seriesLookups.ts';
import { resolveStreamPiaMonthly } from '#engine/socialSecurity/streamPia.ts';
import { firstPaidYear } from './benefitPath.ts';
import { expectedPvSingle, singleBenefitInYear } from './expectedBenefits.ts';
import { ratesForYear, todayDollarFactor } from './oasdiTables.ts';
import { planWages } from './planWages.ts';

/** Amounts are in dollars of the plan's first year. */
export interface OasdiPaidIn {
  readonly paidInToday: number;
  /** The employer's part of the tax. 0 for the self-employed. */
  readonly employerToday: number;
  /**
   * The tax on earnings that are entered for years after the plan's first, and on those that the
   * benefit estimate assumes.
   */
  readonly projectedToday: number;
  readonly projectedEmployerToday: number;
  readonly projectedYears: readonly number[];
  /** Years of work that Social Security did not cover yet. */
  readonly excludedYears: readonly number[];
}

export interface OasdiReturn {
  readonly paid: OasdiPaidIn;
  /**
   * The present value of the benefits still to come. `receivedBeforeStart` is what was paid before
   * the plan starts.
   */
  readonly getBackPv: number;
  readonly receivedBeforeStart: number;
  /** What the person gets back for each dollar paid in. Null if nothing was paid in. */
  readonly ratio: number | null;
}

interface OasdiReturnOptions {
  readonly startYear: number;
  readonly discountRate: number;
  readonly selfEmployed: boolean;
}

/**
 * Compares what a person pays into Social Security with what they get back. Null if the person has
 * no earnings history or no benefit of their own, or draws a disability benefit.
 */
export function oasdiReturnForPerson(
  plan: Plan,
  personId: string,
  { startYear, discountRate, selfEmployed }: OasdiReturnOptions,
): OasdiReturn | null {
  const claimant = socialSecurityClaimants(plan, startYear).find(
    ({ person }) => person.id === personId,
  );
  if (claimant === undefined) return null;
  const { person, stream } = claimant;
  if (!stream.earnings?.length || disabilityReplacesClaimAge(stream, person)) return null;

  const spouse = plan.household.people.find(({ id }) => id !== personId) ?? null;
  const { assumptions } = plan;
  const getBackPv = expectedPvSingle(
    { claimant, spouse },
    { startYear, discountRate, assumptions, wages: planWages(plan, startYear) },
  );
  let receivedBeforeStart = 0;
  const firstYear = firstPaidYear({ people: [claimant] }, new Map(), startYear);
  for (let year = firstYear; year < startYear; year += 1) {
    receivedBeforeStart += singleBenefitInYear({ claimant, spouse }, year);
  }
  const paid = oasdiPaidIn(stream.earnings, {
    selfEmployed,
    startYear,
    inflationPct: assumptions.inflationPct,
    projectedEarnings: projectedEarnings(claimant),
  });
  const paidIn = paid.paidInToday + paid.projectedToday;
  return {
    paid,
    getBackPv,
    receivedBeforeStart,
    ratio: paidIn > 0 ? (getBackPv + receivedBeforeStart) / paidIn : null,
  };
}

/** The earnings that the benefit estimate assumes after the last year on record. */
function projectedEarnings({ stream, person }: SocialSecurityClaimant): YearEarning[] {
  const pia = resolveStreamPiaMonthly(stream, person, null);
  if (pia.status !== 'fromEarnings') return [];
  return pia.detail.indexedYears
    .filter(({ projected }) => projected)
    .map(({ year, rawEarnings }) => ({ year, amount: rawEarnings }));
}

interface PaidInOptions {
  readonly selfEmployed: boolean;
  readonly startYear: number;
  readonly inflationPct: number;
  readonly projectedEarnings?: readonly YearEarning[];
}

export function oasdiPaidIn(
  earnings: readonly YearEarning[],
  { selfEmployed, startYear, inflationPct, projectedEarnings = [] }: PaidInOptions,
): OasdiPaidIn {
  const entered = totalsByYear(earnings);
  const projected = totalsByYear(projectedEarnings);
  const past = { own: 0, employer: 0 };
  const ahead = { own: 0, employer: 0 };
  const projectedYears: number[] = [];
  const excludedYears: number[] = [];
  for (const year of [...new Set([...entered.keys(), ...projected.keys()])].sort((a, b) => a - b)) {
    const rates = ratesForYear(year);
    const ownRate = rates && (selfEmployed ? rates.selfEmployed : rates.employee);
    if (rates === null || ownRate === null) {
      excludedYears.push(year);
      continue;
    }
    const amount = entered.get(year) ?? projected.get(year) ?? 0;
    const isPast = entered.has(year) && year <= startYear;
    if (!isPast) projectedYears.push(year);
    const taxed =
      (Math.min(amount, wageBaseForYearOrLatest(year)) / 100) *
      todayDollarFactor(Math.min(year, startYear), startYear, inflationPct);
    const totals = isPast ? past : ahead;
    totals.own += taxed * ownRate;
    if (!selfEmployed) totals.employer += taxed * rates.employer;
  }
  return {
    paidInToday: past.own,
    employerToday: past.employer,
    projectedToday: ahead.own,
    projectedEmployerToday: ahead.employer,
    projectedYears,
    excludedYears,
  };
}

function totalsByYear(rows: readonly YearEarning[]): Map<number, number> {
  const totals = new Map<number, number>();
  for (const { year, amount } of rows) if (amount > 0) addAmount(totals, year, amount);
  return totals;
}
