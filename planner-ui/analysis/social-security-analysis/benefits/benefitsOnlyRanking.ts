import type { Person } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { resolvedPias } from '#engine/projection/simulate/runFacts.ts';
import { disabilityReplacesClaimAge } from '#engine/socialSecurity/disability.ts';
import {
  benefitsOnlyClaimAges,
  claimYearOf,
  isClaimAlreadyMade,
} from '#engine/socialSecurity/openClaimAges.ts';
import {
  type ClaimEntry,
  type SocialSecurityClaimant,
  socialSecurityClaimants,
  socialSecurityStreamFor,
} from '#engine/socialSecurity/openClaims.ts';
import type { PathPerson } from './benefitPathYear.ts';
import {
  lastYearFor,
  presentValueOfPaths,
  type WeightedPerson,
  weightedPerson,
} from './expectedBenefits.ts';
import { type HouseholdPaths, priceHouseholdPaths } from './householdPaths.ts';
import { planWages } from './planWages.ts';

interface RankedClaims {
  /** People whose claim age is not past when the plan starts, in the order of the household. */
  readonly personIds: readonly string[];
  /** People whose benefit starts with a disability. If there are any, nothing is ranked. */
  readonly disabilityPersonIds: readonly string[];
  /** Claims made before the plan starts. They stay as they are. */
  readonly alreadyClaimed: readonly ClaimEntry[];
}

interface ClaimCombination {
  /** Whole claim ages of the people in `personIds`. */
  readonly claimByPersonId: Readonly<Record<string, number>>;
  /** Ids of people whose wages cause the earnings test to withhold benefits. */
  readonly withheldBy: readonly string[];
}

interface PricedBenefitsRanking extends RankedClaims {
  readonly rows: readonly PricedCombination[];
  readonly weighted: readonly WeightedPerson[];
}

interface PricedCombination extends ClaimCombination {
  readonly paths: HouseholdPaths;
}

export interface BenefitsOnlyRow extends ClaimCombination {
  /** In dollars of the plan's first year. */
  readonly expectedPv: number;
}

export interface BenefitsOnlyRanking extends RankedClaims {
  readonly ranked: readonly BenefitsOnlyRow[];
}

/** Ranks claim ages by the worth of the benefits alone. */
export function weighBenefitsOnlyRanking(
  { rows, weighted, ...claims }: PricedBenefitsRanking,
  discountRate: number,
): BenefitsOnlyRanking {
  const ranked = rows
    .map(({ paths, ...row }) => ({
      ...row,
      expectedPv: presentValueOfPaths(paths, weighted, discountRate),
    }))
    .sort((a, b) => b.expectedPv - a.expectedPv);
  return { ...claims, ranked };
}

/**
 * Works out the benefits for each combination of whole claim ages that can still be chosen. This is
 * separate from the weighing, so that another discount rate does not repeat it.
 */
export function priceBenefitsOnlyRanking(plan: Plan, startYear: number): PricedBenefitsRanking {
  const { people } = plan.household;
  const claimants = socialSecurityClaimants(plan, startYear);
  const isMade = ({ person, stream }: SocialSecurityClaimant) =>
    isClaimAlreadyMade(person, stream.claimAge, startYear);
  const personIds = claimants.filter((one) => !isMade(one)).map(({ person }) => person.id);
  const weighted = people.map((person) => weightedPerson(person, startYear));
  const ranking = {
    personIds,
    weighted,
    disabilityPersonIds: claimants
      .filter(({ stream, person }) => disabilityReplacesClaimAge(stream, person))
      .map(({ person }) => person.id),
    alreadyClaimed: claimants.filter(isMade).map(claimEntryOf),
  };
  if (ranking.disabilityPersonIds.length > 0 || personIds.length === 0) {
    return { ...ranking, rows: [] };
  }

  const choices = people.map((person): readonly PathPerson[] => {
    const claimant = claimants.find((one) => one.person === person);
    if (!claimant) return [dependentOf(plan, person, startYear)];
    return isMade(claimant) ? [claimant] : atEachOpenAge(claimant, startYear);
  });
  const household = { startYear, assumptions: plan.assumptions, wages: planWages(plan, startYear) };
  const lastYear = lastYearFor(startYear, weighted);
  const rows = everyCombination(choices).map((members): PricedCombination => {
    const paths = priceHouseholdPaths({ ...household, people: members }, lastYear);
    const charged = paths.alive.excessChargedByPerson;
    return {
      claimByPersonId: Object.fromEntries(
        members
          .filter(({ person }) => personIds.includes(person.id))
          .map(({ person, stream }) => [person.id, stream?.claimAge.years ?? 0]),
      ),
      withheldBy: people.map(({ id }) => id).filter((id) => (charged.get(id) ?? 0) > 0),
      paths,
    };
  });
  return { ...ranking, rows };
}

function claimEntryOf({ person, stream }: SocialSecurityClaimant): ClaimEntry {
  const { id: streamId, claimAge } = stream;
  return { personId: person.id, streamId, claimAge, claimYear: claimYearOf(person, claimAge) };
}

/** A person without a benefit of their own, who may still draw one on the spouse's record. */
function dependentOf(plan: Plan, person: Person, startYear: number): PathPerson {
  const stream = socialSecurityStreamFor(plan, person.id);
  const hasPia = stream !== undefined && resolvedPias(plan, startYear).has(stream.id);
  return { person, stream: hasPia ? stream : null, piaMonthly: 0 };
}

const atEachOpenAge = (claimant: SocialSecurityClaimant, startYear: number): PathPerson[] =>
  benefitsOnlyClaimAges(claimant.person, startYear).map((years) => ({
    ...claimant,
    stream: { ...claimant.stream, claimAge: { years, months: 0 } },
  }));

/**
 * Returns each combination that has one choice of each person. The first person's choice changes
 * slowest.
 */
const everyCombination = <Choice>(choices: readonly (readonly Choice[])[]): Choice[][] =>
  choices.reduce<Choice[][]>(
    (combinations, options) =>
      combinations.flatMap((chosen) => options.map((option) => [...chosen, option])),
    [[]],
  );
