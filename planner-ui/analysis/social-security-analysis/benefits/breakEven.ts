import type { Person } from '#engine/model/household.ts';
import {
  claimFactor,
  dobOfRecord,
  effectiveBirthYear,
  fraForBirthYear,
} from '#engine/socialSecurity/claimingArithmetic.ts';
import { pathYearFactors } from './benefitPath.ts';
import {
  type BenefitAssumptions,
  householdPathYear,
  NO_CREDITS,
  type PathHousehold,
  withWrites,
} from './benefitPathYear.ts';
import type { WagesInYear } from './planWages.ts';

const BREAK_EVEN_FIRST_AGE = 62;

export interface BreakEvenInput {
  readonly person: Readonly<Pick<Person, 'id' | 'name' | 'dob'>>;
  /** In dollars of the plan's first year. */
  readonly piaMonthly: number;
  readonly claimAges: readonly number[];
  readonly startYear: number;
  readonly assumptions: BenefitAssumptions;
  /** The return on benefits that were already paid, in percent per year. */
  readonly growthPct: number;
  readonly throughAge: number;
  readonly wages: WagesInYear;
}

export interface BreakEven {
  readonly series: readonly BreakEvenPoint[];
  readonly crossings: readonly BreakEvenCrossing[];
  readonly factors: ReadonlyMap<number, number>;
  /** Claim ages at which the earnings test withholds part of the benefit. */
  readonly withheldClaimAges: readonly number[];
}

interface BreakEvenPoint {
  readonly age: number;
  readonly year: number;
  /** Maps each claim age to what was paid by then with its return, in dollars of each year. */
  readonly cumulative: ReadonlyMap<number, number>;
}

export interface BreakEvenCrossing {
  readonly early: number;
  readonly late: number;
  /**
   * The age at which the later claim has paid as much as the earlier one. Null if that is not
   * within the series.
   */
  readonly age: number | null;
}

/** Adds up one person's own benefit by age, for several ages at which to claim it. */
export function claimBreakEven(input: BreakEvenInput): BreakEven {
  const { claimAges, throughAge, growthPct } = input;
  const { year: birthYear, month, day } = dobOfRecord(input.person);
  const claims = claimAges.map((claimAge) => paidClaim(input, claimAge));
  const series: BreakEvenPoint[] = [];
  const balances = new Map<number, number>();
  for (let age = BREAK_EVEN_FIRST_AGE; age <= throughAge; age += 1) {
    for (const { claimAge, benefitAt } of claims) {
      const grown = (balances.get(claimAge) ?? 0) * (1 + growthPct / 100);
      balances.set(claimAge, grown + benefitAt(age));
    }
    series.push({ age, year: birthYear + age, cumulative: new Map(balances) });
  }
  return {
    series,
    crossings: crossingsOf(series, claimAges),
    factors: new Map(
      claimAges.map((years) => [years, claimFactor(birthYear, month, day, { years, months: 0 })]),
    ),
    withheldClaimAges: claims
      .filter(({ isWithheld }) => isWithheld())
      .map(({ claimAge }) => claimAge)
      .sort((a, b) => a - b),
  };
}

/** Age 62, the full retirement age in whole years, and age 70, unless they are already past. */
export function breakEvenClaimAges(person: Pick<Person, 'dob'>, startYear: number): number[] {
  const { year, month, day } = dobOfRecord(person);
  const { years: fullAge } = fraForBirthYear(effectiveBirthYear(year, month, day));
  return [BREAK_EVEN_FIRST_AGE, fullAge, 70].filter((age) => age >= startYear - year);
}

/**
 * The benefits of one claim. `benefitAt` must be called with rising ages, because months that are
 * withheld change later benefits.
 */
function paidClaim(input: BreakEvenInput, claimAge: number) {
  const { person, piaMonthly, startYear, assumptions, throughAge, wages } = input;
  const birthYear = dobOfRecord(person).year;
  checkClaimAge(claimAge, startYear, startYear - birthYear);
  const household: PathHousehold = {
    people: [
      {
        person,
        piaMonthly,
        stream: {
          type: 'socialSecurity',
          id: 'own',
          personId: person.id,
          piaMonthly,
          earnings: null,
          claimAge: { years: claimAge, months: 0 },
        },
      },
    ],
    startYear,
    assumptions,
    wages,
  };
  const factors = pathYearFactors(household, birthYear + throughAge);
  let credits = NO_CREDITS;
  let withheld = false;
  return {
    claimAge,
    isWithheld: () => withheld,
    benefitAt(age: number): number {
      const year = birthYear + age;
      if (age < claimAge || year < startYear) return 0;
      const paid = householdPathYear(household, {
        year,
        deaths: new Map(),
        credits,
        withWages: true,
        cola: factors.cola(year),
        haircut: factors.haircut(year),
      });
      credits = withWrites(credits, paid);
      withheld ||= (paid.withheldByPerson.get(person.id) ?? 0) > 0;
      return paid.paidByPerson.get(person.id) ?? 0;
    },
  };
}

function checkClaimAge(claimAge: number, startYear: number, currentAge: number): void {
  if (!Number.isInteger(claimAge)) {
    throw new RangeError(`A break-even claim age is a whole number of years; got ${claimAge}`);
  }
  if (claimAge < currentAge) {
    throw new RangeError(
      `Claim age ${claimAge} falls before ${startYear}, the plan's first year, when the person is ${currentAge}`,
    );
  }
}

function crossingsOf(
  series: readonly BreakEvenPoint[],
  claimAges: readonly number[],
): BreakEvenCrossing[] {
  const ages = claimAges.toSorted((a, b) => a - b);
  return ages.flatMap((early, place) =>
    ages.slice(place + 1).map((late) => ({ early, late, age: crossingAge(series, early, late) })),
  );
}

function crossingAge(
  series: readonly BreakEvenPoint[],
  early: number,
  late: number,
): number | null {
  let behind: number | null = null;
  for (const { age, cumulative } of series) {
    const paidEarly = cumulative.get(early) ?? 0;
    // Before the first benefit, both claims have paid nothing, which is no break-even.
    if (paidEarly <= 0) continue;
    const ahead = (cumulative.get(late) ?? 0) - paidEarly;
    if (ahead >= 0) return behind === null ? age : age - 1 + behind / (ahead + behind);
    behind = -ahead;
  }
  return null;
}
