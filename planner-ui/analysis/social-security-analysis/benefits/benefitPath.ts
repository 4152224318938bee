import { addAmount } from '#engine/foundation/addAmount.ts';
import {
  socialSecurityColaFactor,
  socialSecurityHaircutFactor,
} from '#engine/socialSecurity/benefitAdjustments.ts';
import { claimAgeTotalMonths } from '#engine/socialSecurity/claimingArithmetic.ts';
import { ssdiSchedule } from '#engine/socialSecurity/disability.ts';
import {
  type Deaths,
  householdPathYear,
  type PathHousehold,
  type PathPerson,
  type WithheldCredits,
  withWrites,
} from './benefitPathYear.ts';
import { personAges } from './personAges.ts';
import { planInflationFactorFrom } from './planInflation.ts';

/** Factors that turn benefits of the plan's first year into those of another year. */
export interface PathYearFactors {
  readonly inflation: (year: number) => number;
  readonly cola: (year: number) => number;
  readonly haircut: (year: number) => number;
  /**
   * What a benefit of $1 in the first year has become by `year`, in first-year dollars. Includes
   * cost-of-living increases and benefit cuts.
   */
  readonly realScale: (year: number) => number;
}

/**
 * A household's benefits from a year on. Amounts are in dollars of the plan's first year, unless
 * noted.
 */
export interface BenefitPath {
  readonly fromYear: number;
  /** Benefits by person, with an entry for each year before they become steady. */
  readonly explicit: readonly ReadonlyMap<string, number>[];
  /**
   * What each person is paid in every year after those in `explicit`, before `realScale` is
   * applied.
   */
  readonly steady: ReadonlyMap<string, number>;
  /** The months withheld until the end of each year in `explicit`. */
  readonly creditsAfter: readonly WithheldCredits[];
  readonly finalCredits: WithheldCredits;
  /**
   * What the earnings test withheld in the years of `explicit`, added up in the dollars of each
   * year, like `excessChargedByPerson`.
   */
  readonly withheldByPerson: ReadonlyMap<string, number>;
  readonly excessChargedByPerson: ReadonlyMap<string, number>;
}

interface PathOptions {
  readonly fromYear: number;
  /** From this year on, only cost-of-living increases and benefit cuts change the benefits. */
  readonly steadyFrom: number;
  readonly lastYear: number;
  readonly deaths: Deaths;
  readonly credits: WithheldCredits;
  readonly factors: PathYearFactors;
}

export function pricePath(
  household: PathHousehold,
  { fromYear, steadyFrom, lastYear, deaths, credits, factors }: PathOptions,
): BenefitPath {
  const explicit: ReadonlyMap<string, number>[] = [];
  const creditsAfter: WithheldCredits[] = [];
  const withheldByPerson = new Map<string, number>();
  const excessChargedByPerson = new Map<string, number>();
  const firstPaid = firstPaidYear(household, deaths, fromYear);
  let finalCredits = credits;
  for (let year = fromYear; year < Math.min(steadyFrom, lastYear + 1); year += 1) {
    const amounts = new Map<string, number>();
    if (year >= firstPaid) {
      const paid = householdPathYear(household, {
        year,
        deaths,
        credits: finalCredits,
        withWages: true,
        cola: factors.cola(year),
        haircut: factors.haircut(year),
      });
      const inflation = factors.inflation(year);
      for (const [id, amount] of paid.paidByPerson) amounts.set(id, amount / inflation);
      for (const [id, amount] of paid.withheldByPerson) addAmount(withheldByPerson, id, amount);
      for (const [id, amount] of paid.excessChargedByPerson) {
        addAmount(excessChargedByPerson, id, amount);
      }
      finalCredits = withWrites(finalCredits, paid);
    }
    explicit.push(amounts);
    creditsAfter.push(finalCredits);
  }
  const steadyYear = Math.max(steadyFrom, fromYear);
  const steady =
    steadyYear > lastYear
      ? new Map<string, number>()
      : householdPathYear(household, {
          year: steadyYear,
          deaths,
          credits: finalCredits,
          withWages: false,
          cola: 1,
          haircut: 1,
        }).paidByPerson;
  return {
    fromYear,
    explicit,
    steady,
    creditsAfter,
    finalCredits,
    withheldByPerson,
    excessChargedByPerson,
  };
}

/** The earliest year in which a benefit may be paid. Infinite if nobody draws a benefit. */
export function firstPaidYear(
  { people }: Pick<PathHousehold, 'people'>,
  deaths: Deaths,
  fromYear: number,
): number {
  return Math.min(
    ...people
      .filter(({ person }) => fromYear <= (deaths.get(person.id) ?? fromYear))
      .map(firstPaidYearOf),
  );
}

function firstPaidYearOf({ person, stream }: PathPerson): number {
  if (stream === null) return Number.POSITIVE_INFINITY;
  const { dob, zero, survivorFraMonths } = personAges(person);
  // A survivor benefit is paid from the survivor's full retirement age at the latest, even if they
  // claim their own benefit later.
  const claimMonths = Math.min(claimAgeTotalMonths(stream.claimAge), survivorFraMonths);
  const schedule = stream.disability === undefined ? null : ssdiSchedule(dob, stream.disability);
  const firstMonth = Math.min(
    zero + claimMonths,
    schedule?.firstPayableMonthIndex ?? Number.POSITIVE_INFINITY,
  );
  return Math.floor(firstMonth / 12);
}

export function pathYearFactors(
  { startYear, assumptions }: Pick<PathHousehold, 'startYear' | 'assumptions'>,
  endYear: number,
): PathYearFactors {
  const { inflationPct, ssCola, ssHaircut } = assumptions;
  const inflationFrom = planInflationFactorFrom(inflationPct, startYear, endYear);
  const inflation = (year: number) => inflationFrom(startYear, year);
  const cola = (year: number) => socialSecurityColaFactor(ssCola, inflationFrom, startYear, year);
  const haircut = (year: number) => socialSecurityHaircutFactor(ssHaircut, year);
  return {
    inflation,
    cola,
    haircut,
    realScale: (year) => (cola(year) / inflation(year)) * haircut(year),
  };
}
