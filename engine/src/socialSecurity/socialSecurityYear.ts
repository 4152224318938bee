/*
 * Works out what each stream of a household pays in one year, after the earnings test and
 * suspensions for work. The composer gives the months as due, a suspension filter turns them into
 * payable months, and the earnings test, where it runs, withholds from those. Each stream's row is
 * then built from the due months and the fraction of them really paid. One set of withheld-month
 * counts is shared by the composer and the test, and its writes are read last, for the caller to
 * carry forward.
 */
import { addAmount } from '../foundation/addAmount.ts';
import { sumOf } from '../foundation/sumOf.ts';
import type { ClaimAge } from '../model/incomes.ts';
import type { ParameterPack } from '../params/lawPack.ts';
import { monthComposer, type WithheldMonths } from './composeMonth.ts';
import { CreditCounts } from './creditCounts.ts';
import { ssdiPaidInYear, suspendedInYear, withoutSuspended } from './disabilityYear.ts';
import { DOLLAR_NOISE } from './earningsTest.ts';
import { type SocialSecurityStreamRow, streamRow, type YearFactors } from './streamRows.ts';
import type { HouseholdYear } from './yearClaims.ts';
import { testEarnings, testedPeople } from './yearEarningsTest.ts';
import { sitesOfYear } from './yearSites.ts';
import { warningsOfYear } from './yearWarnings.ts';

/**
 * Extending both interfaces lets the whole input be handed on, to `sitesOfYear` as the household
 * and to `streamRow` as the factors.
 */
export interface SocialSecurityYearInput extends HouseholdYear, YearFactors {
  /** Wages in the year's dollars, like the pack's limits once `limitGrowth` is applied. */
  readonly wagesByPerson: ReadonlyMap<string, number>;
  /** The counts of withheld months so far, which the result's writes replace. */
  readonly withheldMonthsByPerson: ReadonlyMap<string, number>;
  readonly withheldSurvivorMonthsBySource: ReadonlyMap<string, number>;
  readonly withheldSpouseMonthsBySource: ReadonlyMap<string, number>;
  readonly pack: Pick<ParameterPack, 'socialSecurity'>;
  readonly limitGrowth: number;
}

export interface SocialSecurityYearResult {
  /**
   * The sum of the rows' `annualAmount`, so what was withheld or suspended is already left out.
   */
  readonly socialSecurity: number;
  readonly socialSecurityStreams: readonly SocialSecurityStreamRow[];
  readonly ssEarningsTestWithheld: number;
  readonly ssdiPaid: number;
  readonly withheldMonthWrites: readonly { readonly personId: string; readonly value: number }[];
  readonly withheldSurvivorMonthWrites: readonly SourceWrite[];
  readonly withheldSpouseMonthWrites: readonly SourceWrite[];
  readonly warnings: readonly string[];
  readonly paidByPerson: ReadonlyMap<string, number>;
  readonly withheldByPerson: ReadonlyMap<string, number>;
  readonly excessChargedByPerson: ReadonlyMap<string, number>;
}

interface SourceWrite {
  readonly sourceKey: string;
  readonly value: number;
}

/** Calculates one calendar year of a household's Social Security, month by month. */
export function socialSecurityYear(input: SocialSecurityYearInput): SocialSecurityYearResult {
  const { wagesByPerson, pack, limitGrowth } = input;
  const sites = sitesOfYear(input);
  // Spouse and survivor counts are keyed by source, own counts by person. `testEarnings` must get
  // this same object as the composer, since the result takes its writes from here.
  const withheld: WithheldMonths = {
    own: new CreditCounts(input.withheldMonthsByPerson),
    survivor: new CreditCounts(input.withheldSurvivorMonthsBySource),
    spouse: new CreditCounts(input.withheldSpouseMonthsBySource),
  };
  const composed = monthComposer(sites, withheld);

  // The monthly limit is made annual and raised by `limitGrowth`, because it is compared with a
  // year's wages in that year's dollars.
  const annualSgaLimit = 12 * pack.socialSecurity.sgaMonthlyNonBlind * limitGrowth;
  const suspended = suspendedInYear(sites, wagesByPerson, annualSgaLimit);
  // `composed` stays untouched by suspensions, so that the rows can still report the amount before
  // them.
  const payable = (month: number) =>
    suspended.size === 0 ? composed(month) : withoutSuspended(composed(month), sites, suspended);

  const scale = input.ssColaFactor * input.ssHaircutFactor;
  const tested = testedPeople(sites, wagesByPerson, pack, limitGrowth);
  // Without benefits to pay or an excess to charge, the test is skipped. Null then stands for
  // nothing withheld in all that follows.
  const test =
    scale > 0 && tested.some(({ excess }) => excess > 0)
      ? testEarnings(sites, tested, payable, withheld, scale)
      : null;
  const withheldByPerson = test?.withheldByPerson ?? NOTHING;

  // With null instead of shares, `streamRow` uses the sum before withholding as the annual amount,
  // so the two are exactly equal.
  const wholeMonthsPaid = test === null && suspended.size === 0;
  const paidShare = (position: number, month: number) => {
    const due = (composed(month).arrangements[position]?.total ?? 0) * scale;
    const paid =
      test === null
        ? (payable(month).arrangements[position]?.total ?? 0) * scale
        : (test.paidByMonth.get(sites.people[position]?.id ?? '')?.[month] ?? 0);
    // A difference within the noise counts as fully paid, which also keeps a month with nothing
    // due from dividing 0 by 0. If 2,000 is due and 500 paid, the share is 0.25, and `streamRow`
    // multiplies the month's amount by it.
    return Math.abs(due - paid) <= DOLLAR_NOISE ? 1 : paid / due;
  };
  const socialSecurityStreams = sites.claims.map((claim) =>
    streamRow(claim, sites, composed, wholeMonthsPaid ? null : paidShare, input),
  );

  return {
    socialSecurity: sumOf(socialSecurityStreams.map((row) => row.annualAmount)),
    socialSecurityStreams,
    ssEarningsTestWithheld: sumOf([...withheldByPerson.values()]),
    ssdiPaid: ssdiPaidInYear(sites, payable, input),
    withheldMonthWrites: withheld.own.writes().map(({ key, value }) => ({ personId: key, value })),
    withheldSurvivorMonthWrites: sourceWrites(withheld.survivor),
    withheldSpouseMonthWrites: sourceWrites(withheld.spouse),
    warnings: warningsOfYear(sites, withheldByPerson.size > 0, suspended.size > 0),
    paidByPerson: paidByPerson(socialSecurityStreams),
    withheldByPerson,
    excessChargedByPerson: test?.excessChargedByPerson ?? NOTHING,
  };
}

/**
 * Shared by all results without a test, hence read-only. It may stand below its use because it is
 * read only when the function is called.
 */
const NOTHING: ReadonlyMap<string, number> = new Map();

function sourceWrites(counts: CreditCounts): SourceWrite[] {
  return counts.writes().map(({ key, value }) => ({ sourceKey: key, value }));
}

function paidByPerson(rows: readonly SocialSecurityStreamRow[]): Map<string, number> {
  const paid = new Map<string, number>();
  // One person can have several streams: rows of 12,000 and 3,000 add up to 15,000.
  for (const { personId, annualAmount } of rows) addAmount(paid, personId, annualAmount);
  return paid;
}

/**
 * In how many months of a calendar year a retirement benefit is paid, as if every birthday were at
 * the beginning of the year. `socialSecurityYear` itself uses the month in which the claim age is
 * attained.
 */
export function annualSocialSecurityPayableMonths(
  ageAttained: number,
  claimAge: Readonly<ClaimAge>,
): number {
  if (ageAttained < claimAge.years) return 0;
  if (ageAttained > claimAge.years) return 12;
  // With a claim age of 67 years and 4 months, the year of age 67 has 12 - 4 = 8 paid months, the
  // year before none and the year after 12.
  return Math.max(0, 12 - claimAge.months);
}
