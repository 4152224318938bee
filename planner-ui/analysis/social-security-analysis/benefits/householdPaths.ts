import {
  claimStartMonthIndex,
  dobOfRecord,
  payableClaimAgeMonths,
} from '#engine/socialSecurity/claimingArithmetic.ts';
import { neverClaimedDeceasedFactor } from '#engine/socialSecurity/survivorBenefit.ts';
import {
  type BenefitPath,
  firstPaidYear,
  type PathYearFactors,
  pathYearFactors,
  pricePath,
} from './benefitPath.ts';
import {
  type Deaths,
  hasCredits,
  NO_CREDITS,
  type PathHousehold,
  type PathPerson,
} from './benefitPathYear.ts';
import { hasWagesBeforeFullRetirement, steadyFromYear } from './steadyYear.ts';

/** A household's benefits while everybody lives, and after each possible first death. */
export interface HouseholdPaths {
  readonly household: PathHousehold;
  readonly factors: PathYearFactors;
  readonly lastYear: number;
  /** The benefits while everybody lives. */
  readonly alive: BenefitPath;
  /**
   * For a couple, the benefits after the first death: entry 0 if the first person survives, entry 1
   * if the second does. Each entry has one path for each year in which the other person may die,
   * from the plan's first year on. An entry is empty if its survivor draws no benefit.
   */
  readonly survivors: readonly [readonly BenefitPath[], readonly BenefitPath[]] | null;
}

export function priceHouseholdPaths(
  household: PathHousehold,
  lastYear: number,
  { survivors: withSurvivors = true }: { readonly survivors?: boolean } = {},
): HouseholdPaths {
  const { people, startYear } = household;
  const factors = pathYearFactors(household, lastYear);
  const steadyFrom = steadyFromYear(household, hasWagesBeforeFullRetirement(household));
  const alive = pricePath(household, {
    fromYear: startYear,
    steadyFrom,
    lastYear,
    deaths: NOBODY,
    credits: NO_CREDITS,
    factors,
  });
  const [first, second] = people;
  const isCouple = people.length === 2 && first !== undefined && second !== undefined;
  const basis = { household, factors, lastYear, alive };
  return {
    ...basis,
    survivors:
      isCouple && withSurvivors
        ? [
            survivorPaths(basis, first, second, steadyFrom),
            survivorPaths(basis, second, first, steadyFrom),
          ]
        : null,
  };
}

const NOBODY: Deaths = new Map();

function survivorPaths(
  { household, factors, lastYear, alive }: Omit<HouseholdPaths, 'survivors'>,
  survivor: PathPerson,
  deceased: PathPerson,
  steadyFrom: number,
): BenefitPath[] {
  if (survivor.stream === null) return [];
  const { startYear } = household;
  const firstPaid = firstPaidYear({ people: [survivor] }, NOBODY, startYear);
  const steadyWithCredits = steadyFromYear(household);
  const shared = new Map<string, BenefitPath>();
  const paths: BenefitPath[] = [];
  for (let deathYear = startYear; deathYear < lastYear; deathYear += 1) {
    const credits = alive.creditsAfter[deathYear - startYear] ?? alive.finalCredits;
    const isCredited = hasCredits(credits);
    const priceFrom = (fromYear: number) =>
      pricePath(household, {
        fromYear,
        steadyFrom: Math.max(isCredited ? steadyWithCredits : steadyFrom, deathYear + 1),
        lastYear,
        deaths: new Map([[deceased.person.id, deathYear]]),
        credits,
        factors,
      });
    if (isCredited || deathYear + 1 >= firstPaid) {
      paths.push(priceFrom(deathYear + 1));
      continue;
    }
    // If the survivor does not draw a benefit yet, the year of the death decides only how large a
    // benefit the deceased leaves. Deaths that leave the same benefit share one path.
    const key = passedOnKey(deceased, deathYear);
    const path = shared.get(key) ?? priceFrom(firstPaid);
    shared.set(key, path);
    paths.push(path);
  }
  return paths;
}

/** Deaths with the same key leave the survivor the same benefit. */
function passedOnKey({ person, stream }: PathPerson, deathYear: number): string {
  if (stream === null) return 'none';
  if (stream.disability !== undefined) return `death:${deathYear}`;
  const dob = dobOfRecord(person);
  const claimedFrom = claimStartMonthIndex(dob, payableClaimAgeMonths(stream.claimAge));
  return claimedFrom < (deathYear + 1) * 12
    ? 'claimed'
    : `never:${neverClaimedDeceasedFactor(dob, deathYear, 12)}`;
}
